// The stock of one item as lots, the oldest leaving first. Purchases at the price of the newest lot join it. What is
// issued beyond the stock, or before the first purchase, leaves the newest lot below zero until the next purchase.
#pragma once

#include "toolkit/values/Amount.h"

#include <optional>
#include <vector>

class CostLayers {
public:
    enum class Shortage { IsOwed, IsForgotten };

    // Both answer the unit cost of the moment: that of the oldest lot, or the average of what was taken.
    Amount receive(Amount count, Amount price);
    std::optional<Amount> issue(Amount count, Shortage shortage = Shortage::IsOwed);  // nothing: nothing was bought yet
    void putBack(Amount count);                                                       // into the oldest lot
    void emptyOldest();

    std::optional<Amount> priceOfRest() const;  // nothing while the newest lot holds no stock

private:
    struct Lot {
        Amount count, price;
    };
    void change(size_t index, Lot lot);

    std::vector<Lot> m_lots{1};  // the first is there before any purchase
    size_t m_oldest = 0, m_opened = 0;
    Amount m_count, m_value;  // of all lots
};
