// Sums of goods, by item or also by store.
#pragma once

#include "actions/engines/stock/OneStore.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

using ItemSums = QHash<QString, Amount>;
inline ItemSums sumsByItem(const QString& statement) {  // `statement`: each item with its sum
    ItemSums sums;
    for (TZyQuery rows = companyRecords(statement); !rows.atEnd(); rows.next())
        sums[rows.text(0).trimmed()] = amountOrZero(rows.text(1)).rounded(6);
    return sums;
}

using StockPlace = std::pair<QString, QString>;  // codes of store and item
using StockSums = QHash<StockPlace, Amount>;

// Key of a stock. A shop with one store has all its goods there, whatever stores old rows name; only goods that
// customers have on consignment are apart.
inline StockPlace placeOf(bool isOneStore, const QString& store, const QString& item) {
    return {isOneStore ? placeInShop(store) : store, item};
}

// Adds quantities to the sums. `quantity`: an SQL expression. `rows`: the table with a condition, as "FactorRow Where
// FactorId=7".
inline void addGoods(StockSums& sums, bool isOneStore, const QString& quantity, const QString& rows) {
    TZyQuery goods =
        companyRecords(sql("Select IsNull(AnbarColCode,''),MaterialCode,Sum(%c) From %c And MaterialCode<>'' "
                           "Group By IsNull(AnbarColCode,''),MaterialCode",
                           quantity, rows));
    for (; !goods.atEnd(); goods.next())
        sums[placeOf(isOneStore, goods.text(0).trimmed(), goods.text(1).trimmed())] += amountOrZero(goods.text(2));
}

// Whether the shop may have goods in store that no purchase has brought into the books yet: on consignment, or with a
// note whose invoice is still to come. Such goods can be sold like all others.
inline bool hasUnbilledGoods() {
    return optionIs(u"UseDocumentLinks", u"yes") || optionIs(u"UseConsignment", u"yes");
}

inline void addUnbilledGoods(StockSums& sums, bool isOneStore, const QString& ofItems) {
    if (hasUnbilledGoods())
        addGoods(sums, isOneStore, "Moved",
                 sql("UnbilledGoods Where SanadYear=%n And AType<>%n And %c", session().ActiveYear, deliveryNoteKind,
                     ofItems));
}
