// What commands and windows ask of an amount again and again. Only the first two functions read one from a text: every
// digit counts, and "1,250,000" and "1.25E+6" are numbers too.
#pragma once

#include "toolkit/values/Amount.h"
#include "toolkit/values/ConversionError.h"

Amount amountOrZero(QStringView text);                   // what is no number counts as 0
Amount amountOrError(const QString& text, int row = 0);  // throws notANumber; "" is 0

ConversionError notANumber(const QString& text, int row = 0);  // names the row, if any

inline Amount magnitude(Amount amount) {
    return amount < Amount() ? -amount : amount;
}
