/*
 * Carries the figures of one item from movement to movement: returned units go back into the lots
 * first, then a purchase or sale changes average and unit cost, so entries must be booked in the
 * order of the stock.
 */
#include "posting/costing/ItemCard.h"

#include "toolkit/values/AmountRules.h"

#include <utility>

void ItemCard::book(const CardEntry& entry) {
    const Amount stockBefore = std::exchange(stock, entry.stock);
    if (entry.comesBack) m_lots.putBack(entry.count);
    if (entry.isBought)
        buy(entry, stockBefore);
    else if (entry.isSold)
        sell(entry);
    // Comes after buy() and sell(), so the totals lose this movement, too, while unitCost and
    // priceOfRest keep what it has set.
    if (!m_isOfStock || stock > Amount()) return;
    average = sales = bought = sold = {};
    m_lots.emptyOldest();
}

void ItemCard::buy(const CardEntry& entry, Amount stockBefore) {
    if (!entry.count.isZero()) unitCost = m_lots.receive(entry.count, entry.price);
    bought += entry.count;
    m_paid += entry.count * magnitude(entry.price);
    // `stock` already includes the purchase: 4 units at 10 and 6 more for 90 give (90 + 40) / 10 =
    // 13.
    if (m_isOfStock)
        average = average.isZero() ? entry.total / entry.count : (entry.total + stockBefore * average) / stock;
    else if (average.isZero())
        average = entry.count.isZero() ? Amount() : entry.price;
    else if (!bought.isZero())
        average = m_paid / bought;
    priceOfRest = m_lots.priceOfRest().value_or(priceOfRest.isZero() ? entry.price : priceOfRest);
}

void ItemCard::sell(const CardEntry& entry) {
    const auto shortage = m_isOfStock ? CostLayers::Shortage::IsForgotten : CostLayers::Shortage::IsOwed;
    unitCost = m_lots.issue(entry.count, shortage).value_or(unitCost);
    sold += entry.count;
    sales += entry.total;
    priceOfRest = m_lots.priceOfRest().value_or(priceOfRest);
}
