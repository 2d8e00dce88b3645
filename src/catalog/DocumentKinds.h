// The kinds of documents, as their headers, rows and voucher lines store them (AType). A copied form keeps its kind, so
// what holds for a sale holds for it, too. Kinds that have no name here are of forms that only shops have, such as 111
// and 159, purchases of theirs.
#pragma once

#include "catalog/FormInfo.h"

inline constexpr int voucherKind = 0;   // typed into the voucher itself
inline constexpr int openingKind = 14;  // what a year begins with: balances, cheques, stock

// Money. A cheque comes in with a receipt; whatever happens to it later has a kind of its own.
inline constexpr int receiptKind = 1;
inline constexpr int paymentKind = 2;
inline constexpr int chequeAtBankKind = 3;     // shops' own forms: handed in, not collected yet
inline constexpr int collectedChequeKind = 5;  // ChequeCollect stores this for both
inline constexpr int cashedChequeKind = 17;    // shops' own forms: collected in cash
inline constexpr int passedOnChequeKind = 6;   // to pay somebody else
inline constexpr int chequeBackKind = 7;       // given back to whoever wrote it
inline constexpr int bouncedChequeKind = 8;
inline constexpr int issuedChequeKind = 18;
inline constexpr int clearedChequeKind = 20;  // issued, and paid by our bank

// Trade
inline constexpr int saleKind = 9;
inline constexpr int saleReturnKind = 10;
inline constexpr int purchaseKind = 11;
inline constexpr int purchaseReturnKind = 12;
inline constexpr int saleOrderKind = 39;
inline constexpr int supplierOrderKind = 16;

// Goods that move before their invoice comes
inline constexpr int deliveryNoteKind = 28;
inline constexpr int goodsReceivedKind = 40;

// Goods on consignment: ours with customers, and others' here
inline constexpr int consignmentOutKind = 42;
inline constexpr int consignmentBackKind = 41;
inline constexpr int consignmentInKind = 221;
inline constexpr int consignmentReturnKind = 21;

// Stock
inline constexpr int stockReceiptKind = 122;
inline constexpr int stockIssueKind = 123;
inline constexpr int transferOutKind = 124;  // a transfer's own kind, and that of the rows which leave a store
inline constexpr int transferInKind = 125;
inline constexpr int stockCountKind = 126;  // its rows are a receipt and an issue for each item
inline constexpr int materialKind = 70;     // a production's own kind, and that of the materials it uses
inline constexpr int productKind = 113;     // what a production brings

// Others
inline constexpr int instalmentPlanKind = 130;
inline constexpr int payrollSheetKind = 131;
inline constexpr int sharesBoughtKind = 132;
inline constexpr int sharesGivenBackKind = 133;
inline constexpr int bonusKind = 134;       // New Year's bonus of all staff
inline constexpr int settlementKind = 135;  // what a leaver gets

// Groups of kinds (SType). Receipts, openings and cheques are in several, all other kinds in one.
inline constexpr int goodsGroup = 1;  // without the opening stock
inline constexpr int cashReceivedGroup = 2;
inline constexpr int receivedChequeGroup = 3;
inline constexpr int issuedChequeGroup = 5;
inline constexpr int cashPaidGroup = 6;
inline constexpr int openingStockGroup = 23;

// Conditions on Factor, FactorRow and Documents. Invoices are sales, purchases and their returns. Papers between stores
// are transfers, counts, and our goods on consignment: a customer's place counts as a store. Papers with a store above
// their rows, each of which may have another one, are all others with goods, but for those that others own.
inline constexpr char ofInvoices[] = "SType=1 And AType In (9,10,11,12)", ofOpeningStock[] = "SType=23 And AType=14",
                      ofProductions[] = "SType=1 And AType=70", ofCashAndCheques[] = "SType In (2,3,5,6)",
                      ofStaffDues[] = "SType=41 And AType In (134,135)",
                      betweenStores[] = "SType=1 And AType In (41,42,124,125,126)",
                      belowStore[] = "SType In (1,23) And AType In (9,10,11,12,14,16,28,39,40,70,122,123)";

inline bool isInvoice(const TFormInfo& form, int kind) {
    return form.SType == goodsGroup && form.AType == kind;
}

inline bool isOpeningStock(const TFormInfo& form) {
    return form.SType == openingStockGroup && form.AType == openingKind;
}

inline bool isSale(const TFormInfo& form) {
    return isInvoice(form, saleKind);
}

inline bool hasSalePrices(const TFormInfo& form) {
    return isSale(form) || isInvoice(form, saleReturnKind) || isInvoice(form, saleOrderKind);
}
