// A shop that has switched its several stores off may still have goods in the others. They are its stock as well.
#pragma once

#include "actions/engines/rows/Column.h"
#include "catalog/Options.h"

inline bool hasOneStore(GridTable& rows) {
    const Column store = Column::byField(rows, u"AnbarColCode");
    return store.exists() && !rows.column(store.index()).Visible() && optionIs(u"MultiAnbar", u"no");
}
