#pragma once

#include <QString>

// Edition of a starter's shared script, counted from 0; -1: a shop has written or changed the script.
int starterEdition(const QString& number, const QString& script);
