// What the calculator works out: + - × ÷, brackets and percent, exact like all amounts. "200 + 9%" is 218.
// "/" and "," group digits, as in the amounts that are pasted in; the calculator turns a typed "/" into "÷". A point is
// read as in a field for money: "250.000" are 250,000 where money has no decimals.
#pragma once

#include "toolkit/values/Amount.h"

Amount calculate(const QString& expression);  // throws std::runtime_error with words for the user
