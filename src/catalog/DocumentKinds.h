// The kinds of documents (AType) that the program itself knows. A copied form keeps its kind, so what holds for a sale
// holds for it, too.
#pragma once

#include "catalog/FormInfo.h"

namespace documentKinds {
inline constexpr int receipt = 1, sale = 9, saleReturn = 10, purchase = 11, purchaseReturn = 12, opening = 14,
                     stockReceipt = 122;
}

inline bool isInvoice(const TFormInfo& form, int kind) {
    return form.SType == 1 && form.AType == kind;
}

inline bool isSale(const TFormInfo& form) {
    return isInvoice(form, documentKinds::sale);
}
