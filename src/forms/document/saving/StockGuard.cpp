#include "forms/document/saving/StockGuard.h"

#include "catalog/DocumentKinds.h"
#include "catalog/codes/ServiceCodes.h"
#include "forms/document/commands/LookUps.h"
#include "toolkit/values/Texts.h"

namespace {

// SQL for a row's change of the stock: FCountSign. Notes of goods that came before their invoice, or that we have on
// consignment, have 0 there, so their FCount is taken.
QString movedByDocument() {
    return sql(
        "Case When SType<>1 Then FCountSign When AType In (%n,%n) Then FCount When AType=%n Then -FCount Else FCountSign End",
        goodsReceivedKind, consignmentInKind, consignmentReturnKind);
}

bool isBelow(Amount amount, Amount limit) {
    return amount < limit - Amount(0.0005);
}

}  // namespace

StockGuard::StockGuard(const DocumentCall& call, const QString& rows)
    : m_refuses(call.state.stockCare == StockCare::Refuses),
      m_looks((m_refuses || call.state.stockCare == StockCare::Asks) && sameName(call.form.TableName, u"FactorRow")),
      m_byStore(optionIs(u"MultiAnbar", u"yes")),
      m_before(sumsOf(rows, movedByDocument())) {}

StockSums StockGuard::sumsOf(const QString& rows, const QString& moved) const {
    StockSums sums;
    if (m_looks && !rows.isEmpty()) addGoods(sums, !m_byStore, moved, "FactorRow Where " + rows);
    return sums;
}

// Goods that the document itself takes out count only if they mustn't exceed the stock. If they may, AskRowsBeyondStock
// tells the user.
ChangeAnswer StockGuard::check(const QString& rows) const {
    const StockSums after = sumsOf(rows, movedByDocument());
    StockSums changed = m_before;
    changed.insert(after);
    std::vector<StockPlace> fallen;
    QStringList items;
    for (const auto& key : changed.keys()) {
        const Amount left = after.value(key);
        if (isService(key.second) || !isBelow(left, m_before.value(key)) || (!m_refuses && isBelow(left, {}))) continue;
        fallen.push_back(key);
        items << sql("%s", key.second);
    }
    if (fallen.empty()) return {};
    const QString ofItems = sql("MaterialCode In (%c)", items.join(u','));
    StockSums stock = sumsOf(ofItems, "FCountSign");
    const auto isShort = [&](const auto& key) { return isBelow(stock.value(key), {}); };
    if (std::ranges::any_of(fallen, isShort)) addUnbilledGoods(stock, !m_byStore, ofItems);
    // LimitFrooshAnbar forbids only what a transfer takes out. A store that has sold what a transfer no longer brings
    // needs that correction all the same.
    bool isRefused = optionIs(u"LimitFroosh", u"no");
    QStringList texts;
    for (const auto& key : fallen) {
        if (!isShort(key)) continue;
        isRefused = isRefused || isBelow(after.value(key), {});
        const QString name = codeTableValue("Material", "MaterialName", key.second),
                      store = m_byStore ? codeTableValue("AnbarCol", "AnbarColName", key.first) : QString();
        texts << (name.isEmpty() ? key.second : name) + (store.isEmpty() ? store : " (" + store + u')') + ": " +
                     FormatThousands(stock.value(key).text());
    }
    if (texts.isEmpty()) return {};
    texts.sort();
    return {isRefused ? Outcome::BeyondStock : Outcome::ShortOfStock, texts};
}
