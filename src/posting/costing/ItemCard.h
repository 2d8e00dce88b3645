// One item's card: its figures after each movement.
#pragma once

#include "posting/costing/CostLayers.h"

struct CardEntry {
    Amount stock;                // on hand after it
    Amount count, price, total;  // without a sign
    bool comesBack = false, isBought = false, isSold = false;
};

class ItemCard {
public:
    // The average price of all purchases, or that of the stock: where the stock runs out, this one starts anew, as the
    // sums do, and what was sold beyond it is forgotten.
    enum class Average { OfPurchases, OfStock };
    ItemCard() = default;
    explicit ItemCard(Average kind) : m_isOfStock(kind == Average::OfStock) {}

    void book(const CardEntry& entry);

    Amount stock, bought, sold, sales, average;
    Amount unitCost;     // first in, first out
    Amount priceOfRest;  // of one unit that is still there

private:
    void buy(const CardEntry& entry, Amount stockBefore);
    void sell(const CardEntry& entry);

    bool m_isOfStock = false;
    CostLayers m_lots;
    Amount m_paid;
};
