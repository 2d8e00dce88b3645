// A shop that has switched its several stores off may still have goods in the others. They are its stock as well, but
// for those that customers have on consignment.
#pragma once

#include "actions/Call.h"
#include "catalog/Options.h"
#include "catalog/codes/CustomersStore.h"

// `store`: the column that names it, or "Master." and the header's field. One that nobody sees is the only one.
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
