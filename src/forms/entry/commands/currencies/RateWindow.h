// Asks how many units of a currency equal how many of the base currency.
#pragma once

#include "toolkit/values/Amount.h"

struct RateRatio {
    Amount ofCurrency, ofBase;
};
std::optional<RateRatio> askRateRatio(const QString& currency, const QString& base, RateRatio stored);
