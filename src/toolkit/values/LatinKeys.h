// Turns text that was typed on a Persian or Arabic layout into the letters of a Latin one. Other letters stay.
#pragma once

#include <QString>

QString latinKeys(const QString& typed, bool isArabic);
