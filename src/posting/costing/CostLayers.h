// The stock of one item as lots, of which the oldest is issued first. A purchase at the price of the newest lot joins
// that lot. Units issued beyond the stock, or before the first purchase, leave the newest lot below 0 until the next
// purchase, unless the caller forgets them (Shortage).
#pragma once

#include "toolkit/values/Amount.h"

#include <optional>
#include <vector>

class CostLayers {
public:
    enum class Shortage { IsOwed, IsForgotten };

    // Return the item's unit cost: receive() the price of the oldest lot, issue() the average price of the issued
    // units.
    Amount receive(Amount count, Amount price);
    // Takes units from the oldest lots. Returns nothing before the first purchase.
    std::optional<Amount> issue(Amount count, Shortage shortage = Shortage::IsOwed);
    void putBack(Amount count);  // puts returned units into the oldest lot
    void emptyOldest();

    std::optional<Amount> priceOfRest() const;  // average price; nothing while the newest lot is empty

private:
    struct Lot {
        Amount count, price;
    };
    void change(size_t index, Lot lot);

    std::vector<Lot> m_lots{1};  // the first lot exists before any purchase
    size_t m_oldest = 0, m_opened = 0;
    Amount m_count, m_value;  // units and value of all lots
};
