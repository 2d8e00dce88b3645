/*
 * Keeps stock as lots of one price each, oldest first, and prices what leaves by the lots it uses
 * up. Receipts extend or open the newest lot, issues eat from m_oldest onward, and both go through
 * change(), which keeps m_count and m_value in step with the lots for priceOfRest(). m_lots must
 * hold an element even while m_opened is 0, since receive() and issue() read one first.
 */
#include "actions/engines/stock/CostLayers.h"

void CostLayers::change(size_t index, Lot lot) {
    Lot& old = m_lots[index];
    m_count += lot.count - old.count;
    m_value += lot.count * lot.price - old.count * old.price;
    old = lot;
}

Amount CostLayers::receive(Amount count, Amount price) {
    // With 2 owed at 10, a receipt of 5 at 12 leaves a lot of 3 at 12.
    if (const Lot newest = m_lots.back(); m_opened > 0 && newest.count < Amount()) {  // what was owed leaves again
        change(m_opened - 1, {Amount(), newest.price});
        count += newest.count;
    }
    if (m_opened > 0 && m_lots.back().price == price) {
        change(m_opened - 1, {m_lots.back().count + count, price});
    } else {
        m_lots.resize(++m_opened);
        change(m_opened - 1, {count, price});
        if (m_lots[m_oldest].count.isZero() && m_oldest + 1 < m_opened) ++m_oldest;
    }
    return m_lots[m_oldest].price;
}

std::optional<Amount> CostLayers::issue(Amount count, Shortage shortage) {
    if (const Lot oldest = m_lots[m_oldest]; count <= oldest.count) {
        change(m_oldest, {oldest.count - count, oldest.price});
        return oldest.price;
    }
    // A lot that is used up keeps its price, for goods that come back. What no lot covers costs as the newest one.
    Amount cost, missing = count;
    // Lots of 3 at 10 and 5 at 12 give an issue of 4 the cost (30 + 1 * 12) / 4 = 10.5.
    for (size_t index = m_oldest; index < m_opened; ++index) {
        const Lot lot = m_lots[index];
        if (lot.count.isZero()) continue;
        const bool suffices = missing <= lot.count;
        if (suffices || index + 1 == m_opened) {
            if (suffices || shortage == Shortage::IsOwed) change(index, {lot.count - missing, lot.price});
            m_oldest = index;
            return (cost + missing * lot.price) / count;
        }
        cost += lot.count * lot.price;
        missing -= lot.count;
        change(index, {Amount(), lot.price});
    }
    // No lot was opened, or the newest one is empty: the caller has to find a price elsewhere.
    return std::nullopt;
}

void CostLayers::putBack(Amount count) {
    change(m_oldest, {m_lots[m_oldest].count + count, m_lots[m_oldest].price});
}

void CostLayers::emptyOldest() {
    change(m_oldest, {Amount(), m_lots[m_oldest].price});
}

std::optional<Amount> CostLayers::priceOfRest() const {
    if (m_opened == 0 || m_lots.back().count <= Amount() || m_count <= Amount() || m_value <= Amount())
        return std::nullopt;
    return m_value / m_count;
}
