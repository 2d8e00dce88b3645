// The kinds of documents (AType) that the program itself knows. A copied form keeps its kind, so what holds for a sale
// holds for it, too.
#pragma once

#include "catalog/FormInfo.h"

inline constexpr int voucherKind = 0, receiptKind = 1, chequeBackKind = 7, bouncedChequeKind = 8, saleKind = 9,
                     saleReturnKind = 10, purchaseKind = 11, purchaseReturnKind = 12, openingKind = 14,
                     saleOrderKind = 39, stockReceiptKind = 122, stockIssueKind = 123;

inline bool isInvoice(const TFormInfo& form, int kind) {
    return form.SType == 1 && form.AType == kind;
}

inline bool isSale(const TFormInfo& form) {
    return isInvoice(form, saleKind);
}

inline bool hasSalePrices(const TFormInfo& form) {
    return isSale(form) || isInvoice(form, saleReturnKind) || isInvoice(form, saleOrderKind);
}
