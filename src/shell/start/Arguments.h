// What may follow the program's name. Functions have no rights of their own, so whoever isn't supervisor opens a
// company or a definition with them, and runs what his menus offer.
#pragma once

#include <QStringList>

bool mayStartWith(const QStringList& command);  // an action with its parameters
