/*
 * Reads the amounts, kind and party of a document, from the header on show or from its stored row,
 * for the code that works out payments. storedHeader() fetches that row. A query without a row may
 * be passed on: the amounts read from it are zero, and isSameParty() is false.
 */
#include "forms/document/commands/payments/PaidAmounts.h"

#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

Amount headerAmount(const DocumentCall& call, const QString& field) {
    return amountOrZero(call.header(field));
}

Amount totalOf(const DocumentCall& call) {
    return headerAmount(call, invoiceMoney::total);
}

bool isPurchase(const DocumentCall& call) {
    return isInvoice(call.form, purchaseKind) || isInvoice(call.form, purchaseReturnKind);
}

bool isOwedToUs(const DocumentCall& call) {
    return isSale(call.form) || isInvoice(call.form, purchaseReturnKind);
}

bool isReturn(const DocumentCall& call) {
    return isInvoice(call.form, saleReturnKind) || isInvoice(call.form, purchaseReturnKind);
}

bool isWalkIn(const DocumentCall& call, const QString& party) {
    // Without this test, an empty party would match an empty F32 or an empty option.
    if (party.isEmpty()) return false;
    return party == call.header(u"F32") || (!isPurchase(call) && party == optionText(u"CashCustomer").trimmed());
}

bool isWalkIn(const DocumentCall& call) {
    return isWalkIn(call, call.header(u"SubjectCode"));
}

TZyQuery storedHeader(const DocumentCall& call) {
    TZyQuery stored = call.query();
    // Outside edit mode nothing is executed, and the caller gets a query without a row.
    if (call.state.FactorMode == FmEditMode)
        stored.ExecSQL(sql("Select * From %c Where FactorId=%n", call.form.BaseTable, call.header(u"FactorId")));
    return stored;
}

QString workingDateOf(const TZyQuery& stored) {
    return stored.hasField(u"WorkingDate") ? stored.text(u"WorkingDate").trimmed() : QString();
}

bool isSameParty(const DocumentCall& call, const TZyQuery& stored) {
    return !stored.atEnd() && stored.text(u"SubjectCode").trimmed() == call.header(u"SubjectCode");
}

Amount storedAs(const TZyQuery& stored, const QString& field) {
    return stored.atEnd() ? Amount() : amountOrZero(stored.text(field));
}

Amount totalOf(const TZyQuery& stored) {
    return storedAs(stored, invoiceMoney::total);
}

Amount paidAsStored(const DocumentCall& call, const TZyQuery& stored) {
    return storedAs(stored, invoiceMoney::inCash) + storedAs(stored, call.state.card.field);
}

// A walk-in's cash isn't subtracted: with a total of 100, 30 by card and 70 in cash, 70 is left
// for him, but 0 for another party. Payments above the total give a result below zero.
Amount leftToPay(const DocumentCall& call) {
    return totalOf(call) - headerAmount(call, call.state.card.field) -
           (isWalkIn(call) ? Amount() : headerAmount(call, invoiceMoney::inCash));
}
