// A shop that has switched its several stores off may still have goods in the others. They are its stock as well, but
// for those that customers have on consignment.
#pragma once

#include "actions/engines/rows/Column.h"
#include "catalog/Options.h"

inline constexpr QStringView customersStore = u"999";  // as ConsignmentOut.form makes it

inline bool hasOneStore(GridTable& rows) {
    const Column store = Column::byField(rows, u"AnbarColCode");
    return store.exists() && !rows.column(store.index()).Visible() && optionIs(u"MultiAnbar", u"no");
}

// Under which key such a shop's goods are summed up.
inline QString placeInShop(const QString& store) {
    return store == customersStore ? store : QString();
}
