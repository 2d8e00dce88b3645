#pragma once

#include <QString>

// Which of the starters' shared scripts of this number it is, the first being 0; -1: a shop has written or changed it.
int starterEdition(const QString& number, const QString& script);
