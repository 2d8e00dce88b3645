// Texts from parameters that become part of a statement.
#pragma once

#include <QString>

QString checkedTableEnding(const QString& text);  // trimmed; an error unless it can be part of a table's name
