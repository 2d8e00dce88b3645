// What the same keys write on a Latin keyboard: Persian or Arabic letters become Latin ones, all others stay.
#pragma once

#include <QString>

QString latinKeys(const QString& typed, bool isArabic);
