// Asks for the purchase prices of goods that were sold before any purchase of them is known.
#pragma once

#include "toolkit/query/ZyQuery.h"
#include "toolkit/values/Amount.h"

struct PurchasePrice {
    QString item;
    Amount price;
};

// `goods` has the fields of the table TmpNoBuy. Answers a price for each record, or none when the user gave up.
std::vector<PurchasePrice> askPurchasePrices(TZyQuery goods);
