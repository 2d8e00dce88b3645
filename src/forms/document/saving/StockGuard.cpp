#include "forms/document/saving/StockGuard.h"

#include "catalog/Options.h"
#include "catalog/codes/ServiceCodes.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/OneStore.h"
#include "forms/document/saving/UnbilledGoods.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Notes of goods whose invoice is still to come move no books, but what lies there.
constexpr auto movedByDocument =
    "Case When SType<>1 Then FCountSign When AType In (40,221) Then FCount When AType=21 Then -FCount Else FCountSign End";

bool isBelow(Amount amount, Amount limit) {
    return amount < limit - Amount(0.0005);
}

}  // namespace

StockGuard::StockGuard(const DocumentCall& call, const QString& rows)
    : m_looks(call.state.stockCare == StockCare::Looks && sameName(call.form.TableName, u"FactorRow")),
      m_refuses(optionIs(u"LimitFroosh", u"no")),
      m_byStore(optionIs(u"MultiAnbar", u"yes")),
      m_before(sumsOf(rows, movedByDocument)) {}

StockGuard::Sums StockGuard::sumsOf(const QString& rows, const char* moved) const {
    Sums sums;
    if (!m_looks || rows.isEmpty()) return sums;
    add(sums, companyRecords(sql("Select IsNull(AnbarColCode,''),MaterialCode,Sum(%c) From FactorRow Where (%c) And "
                                 "MaterialCode<>'' Group By IsNull(AnbarColCode,''),MaterialCode",
                                 moved, rows)));
    return sums;
}

void StockGuard::add(Sums& sums, TZyQuery rows) const {
    for (; !rows.atEnd(); rows.next()) {
        if (isService(rows.text(1))) continue;
        const QString store = rows.text(0).trimmed();
        sums[{m_byStore ? store : placeInShop(store), rows.text(1).trimmed()}] += amountOrZero(rows.text(2));
    }
}

// Of what a document takes out itself, the user was asked before the save.
QStringList StockGuard::shortages(const QString& rows) const {
    const Sums after = sumsOf(rows, movedByDocument);
    Sums changed = m_before;
    changed.insert(after);
    std::vector<std::pair<QString, QString>> fallen;
    QStringList items;
    for (const auto& key : changed.keys()) {
        const Amount left = after.value(key);
        if (!isBelow(left, m_before.value(key)) || (!m_refuses && isBelow(left, {}))) continue;
        fallen.push_back(key);
        items << sql("%s", key.second);
    }
    if (fallen.empty()) return {};
    const QString ofItems = sql("MaterialCode In (%c)", items.join(u','));
    Sums stock = sumsOf(ofItems, "FCountSign");
    const auto isShort = [&](const auto& key) { return isBelow(stock.value(key), {}); };
    if (std::ranges::any_of(fallen, isShort)) add(stock, unbilledGoods(ofItems));
    QStringList texts;
    for (const auto& key : fallen) {
        if (!isShort(key)) continue;
        const QString name = codeTableValue("Material", "MaterialName", key.second),
                      store = m_byStore ? codeTableValue("AnbarCol", "AnbarColName", key.first) : QString();
        texts << (name.isEmpty() ? key.second : name) + (store.isEmpty() ? store : " (" + store + u')') + ": " +
                     FormatThousands(stock.value(key).text());
    }
    texts.sort();
    return texts;
}
