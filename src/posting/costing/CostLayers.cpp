#include "posting/costing/CostLayers.h"

void CostLayers::change(size_t index, Lot lot) {
    Lot& old = m_lots[index];
    m_count += lot.count - old.count;
    m_value += lot.count * lot.price - old.count * old.price;
    old = lot;
}

Amount CostLayers::receive(Amount count, Amount price) {
    // The newest lot may hold units that no purchase has brought: issued ones (below 0), or ones that came back before
    // the first purchase. They become part of this purchase.
    if (const Lot newest = m_lots.back(); m_opened == 0 || newest.count < Amount()) {
        change(m_lots.size() - 1, {Amount(), newest.price});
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

// Units that no lot covers cost as much as the newest lot. A used-up lot keeps its price, for goods that come back.
std::optional<Amount> CostLayers::issue(Amount count, Shortage shortage) {
    Amount cost, missing = count;
    for (;; ++m_oldest) {
        const Lot lot = m_lots[m_oldest];
        const bool suffices = missing <= lot.count;
        if (suffices || m_oldest + 1 == m_lots.size()) {
            if (suffices || shortage == Shortage::IsOwed) change(m_oldest, {lot.count - missing, lot.price});
            if (m_opened == 0) return std::nullopt;
            return missing == count ? lot.price : (cost + missing * lot.price) / count;
        }
        cost += lot.count * lot.price;
        missing -= lot.count;
        change(m_oldest, {Amount(), lot.price});
    }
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
