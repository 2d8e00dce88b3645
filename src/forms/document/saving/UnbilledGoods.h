// Goods that lie in a store before a purchase has brought them into its books: others' on consignment, and what came
// with a note whose invoice isn't there yet. They can be sold like all others.
#pragma once

#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

// Rows of store, item and quantity. `ofItems`: a condition on MaterialCode.
inline TZyQuery unbilledGoods(const QString& ofItems) {
    if (!optionIs(u"UseDocumentLinks", u"yes") && !optionIs(u"UseConsignment", u"yes")) return companyQuery();
    return companyRecords(sql(
        "Select IsNull(AnbarColCode,''),MaterialCode,Sum(Moved) From UnbilledGoods Where SanadYear=%n And AType<>28 "
        "And %c Group By IsNull(AnbarColCode,''),MaterialCode",
        session().ActiveYear, ofItems));
}
