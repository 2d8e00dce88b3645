#pragma once

#include <QString>

// Which edition of the starter's shared script `number` this text is, counted from 0; -1: none, since the shop has
// written or changed it.
int starterEdition(const QString& number, const QString& script);
