#include "forms/document/saving/StockGuard.h"

#include "actions/engines/messages/Refusals.h"
#include "catalog/Options.h"
#include "catalog/codes/ServiceCodes.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/OneStore.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase fallsShort{
    u"موجودی از صفر کمتر می‌شود، چون این کالا فروخته یا جابه‌جا شده است:\r%1",
    u"The stock falls below zero, since these goods were sold or moved already:\r%1",
    u"يصبح الرصيد أقل من صفر، لأن البضاعة بيعت أو نقلت من قبل:\r%1"},
    goOn{u"\rادامه می‌دهید؟", u"\rGo on?", u"\rهل تتابع؟"};

bool isBelow(Amount amount, Amount limit) {
    return amount < limit - Amount(0.0005);
}

}  // namespace

StockGuard::StockGuard(const DocumentCall& call, const QString& rows)
    : m_looks(call.state.stockCare == StockCare::Looks && sameName(call.form.TableName, u"FactorRow")),
      m_refuses(optionIs(u"LimitFroosh", u"no")),
      m_byStore(optionIs(u"MultiAnbar", u"yes")),
      m_before(sumsOf(rows)) {}

StockGuard::Sums StockGuard::sumsOf(const QString& rows) const {
    Sums sums;
    if (!m_looks || rows.isEmpty()) return sums;
    TZyQuery query = companyQuery();
    query.ExecSQL(sql(
        "Select IsNull(AnbarColCode,''),MaterialCode,Sum(FCountSign) From FactorRow Where (%c) And MaterialCode<>'' "
        "Group By IsNull(AnbarColCode,''),MaterialCode",
        rows));
    for (; !query.atEnd(); query.next()) {
        if (isService(query.text(1))) continue;
        const QString store = query.text(0).trimmed();
        sums[{m_byStore ? store : placeInShop(store), query.text(1).trimmed()}] += amountOrZero(query.text(2));
    }
    return sums;
}

// Of what a document takes out itself, the user was asked before the save.
QStringList StockGuard::shortages(const QString& rows) const {
    const Sums after = sumsOf(rows);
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
    const Sums stock = sumsOf(sql("MaterialCode In (%c)", items.join(u',')));
    QStringList texts;
    for (const auto& key : fallen) {
        if (!isBelow(stock.value(key), {})) continue;
        const QString name = codeTableValue("Material", "MaterialName", key.second),
                      store = m_byStore ? codeTableValue("AnbarCol", "AnbarColName", key.first) : QString();
        texts << (name.isEmpty() ? key.second : name) + (store.isEmpty() ? store : " (" + store + u')') + ": " +
                     FormatThousands(stock.value(key).text());
    }
    texts.sort();
    return texts;
}

bool mayFallShort(DocumentCall& call, const QStringList& shortages) {
    const QString text = fallsShort.text().arg(shortages.join(u'\r'));
    if (optionIs(u"LimitFroosh", u"no")) {
        refuse(call, {text});
        return false;
    }
    if (confirm(text + goOn.text())) {
        call.state.stockCare = StockCare::Accepted;
        return true;
    }
    call.stop();
    return false;
}
