// Figures of one item, which each movement brings up to date: stock, average price, cost by first in, first out.
#pragma once

#include "posting/costing/CostLayers.h"

struct CardEntry {
    Amount stock;                // stock on hand after the movement
    Amount count, price, total;  // quantity, unit price and total of the movement; issues have no minus sign
    bool comesBack = false, isBought = false, isSold = false;
};

class ItemCard {
public:
    // What `average` is: the average price of all purchases, or that of the units in stock. With OfStock, `average`,
    // `bought`, `sold` and `sales` begin anew whenever the stock runs out.
    enum class Average { OfPurchases, OfStock };
    ItemCard() = default;
    explicit ItemCard(Average kind) : m_isOfStock(kind == Average::OfStock) {}

    void book(const CardEntry& entry);

    Amount stock, bought, sold, sales, average;
    // Unit cost of the latest sale by first in, first out. After a purchase: price of the oldest lot, even if used up.
    Amount unitCost;
    Amount priceOfRest;  // average price of a unit in stock, as of the latest purchase or sale that left any units

private:
    void buy(const CardEntry& entry, Amount stockBefore);
    void sell(const CardEntry& entry);

    bool m_isOfStock = false;
    CostLayers m_lots;
    Amount m_paid;
};
