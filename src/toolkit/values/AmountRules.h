// What commands and windows ask of an amount again and again.
#pragma once

#include "toolkit/values/Amount.h"

inline Amount amountOrZero(QStringView text) {  // "1,250,000"; what is no number counts as 0
    return Amount::parseGrouped(text).value_or(Amount());
}

inline Amount magnitude(Amount amount) {
    return amount < Amount() ? -amount : amount;
}
