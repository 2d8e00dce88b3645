// The stock of one item as lots, of which the oldest is issued first. A purchase at the price of the newest lot joins
// that lot.
#pragma once

#include "toolkit/values/Amount.h"

#include <optional>
#include <vector>

class CostLayers {
public:
    // What the newest lot does if an issue takes more than there is. IsOwed: it falls below 0, until the next purchase
    // makes up for it. IsForgotten: it keeps all its units until the caller calls emptyOldest().
    enum class Shortage { IsOwed, IsForgotten };

    // Takes in purchased units. Returns the price of the oldest lot, which may be used up.
    Amount receive(Amount count, Amount price);
    // Takes units from the oldest lots. Returns their average price, or nothing before the first purchase.
    std::optional<Amount> issue(Amount count, Shortage shortage = Shortage::IsOwed);
    void putBack(Amount count);  // puts returned units into the oldest lot, which may be used up
    void emptyOldest();

    std::optional<Amount> priceOfRest() const;  // average price of the units in all lots; nothing: no units or no price

private:
    struct Lot {
        Amount count, price;
    };
    void change(size_t index, Lot lot);

    std::vector<Lot> m_lots{1};  // the oldest first, also used-up ones; never empty
    size_t m_oldest = 0, m_opened = 0;
    Amount m_count, m_value;  // units and value of all lots
};
