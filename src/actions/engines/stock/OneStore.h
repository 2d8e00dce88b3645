// Shops that have switched "several stores" off. Goods that still lie in other stores count as stock, except goods that
// customers have on consignment.
#pragma once

#include "actions/Call.h"
#include "catalog/Options.h"
#include "catalog/codes/CustomersStore.h"

// `store` names the store's column, or "Master." and the header's field. If that is hidden, the shop has a single
// store.
inline bool hasOneStore(const Call& call, const QString& store) {
    const QString field = store.section(u'.', -1);
    const TZyColumn* column =
        field == store ? call.grid().ColumnByField(field) : call.form.MasterColumn.ColumnByField(field);
    return column && !column->Visible() && optionIs(u"MultiAnbar", u"no");
}

// Under which key such a shop's goods are summed up.
inline QString placeInShop(const QString& store) {
    return store == customersStore ? store : QString();
}
