#pragma once

#include <QString>

// Which edition of the starter's shared script `number` this text is, counted from 0; -1: none that this program knows.
int starterEdition(const QString& number, const QString& script);
