// Texts from cells and parameters that must be what they are taken for. Any other ends the script with an error.
#pragma once

#include "actions/engines/rows/Column.h"
#include "toolkit/values/AmountRules.h"

// A blank is 0.
Amount checkedAmount(const QString& text);
Amount checkedAmount(const Column& column, int row);  // the error names the row

QString checkedTableEnding(const QString& text);  // trimmed; it becomes part of a statement
