#include "forms/document/commands/payments/PaidAmounts.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Computed as scripts do it, so that it is rounded like the total.
void takeRest(const DocumentCall& call, const QString& formula) {
    RestOfTotal& rest = call.state.rest;
    call.run("Math", "Master." + rest.amount, formula);
    rest.paid = paidIn(call, rest.amount);
    rest.byOther = paidIn(call, rest.other);
}

}  // namespace

Amount paidIn(const DocumentCall& call, const QString& field) {
    return amountOrZero(call.header(field));
}

bool isPurchase(const DocumentCall& call) {
    return isInvoice(call.form, purchaseKind) || isInvoice(call.form, purchaseReturnKind);
}

bool isWalkIn(const DocumentCall& call) {
    return isWalkIn(call, call.header(u"SubjectCode"));
}

bool isWalkIn(const DocumentCall& call, const QString& party) {
    if (isPurchase(call)) return false;
    return party == optionText(u"CashCustomer").trimmed() || (!party.isEmpty() && party == call.header(u"F32"));
}

TZyQuery storedHeader(const DocumentCall& call) {
    TZyQuery stored = call.query();
    if (call.state.FactorMode == FmEditMode)
        stored.ExecSQL(sql("Select * From %c Where FactorId=%n", call.form.BaseTable, call.header(u"FactorId")));
    return stored;
}

Amount leftToPay(const DocumentCall& call) {
    return paidIn(call, "C1") - paidIn(call, call.state.card.field) - (isWalkIn(call) ? Amount() : paidIn(call, "C2"));
}

Amount owedBesides(const DocumentCall& call) {
    const QString party = call.header(u"SubjectCode").trimmed(), lines = sql("SubjectCode=%s", party);
    if (isBalanceClosed(party)) return {};
    const qint64 own = CleanTextToInt64(call.header(u"RasidNum"));
    const auto balance = [](const QString& condition) {
        return balanceOfLines(QStringLiteral("Documents"), condition);
    };
    return balance(lines) - (own == 0 ? Amount() : balance(sql("%c And RasidNum=%n", lines, own)));
}

void takeRestOrNothing(DocumentCall& call) {
    const RestOfTotal& rest = call.state.rest;
    const bool hasRest = paidIn(call, rest.other) + rest.ahead <= paidIn(call, rest.total);
    takeRest(call, hasRest
                       ? QStringLiteral("[Master.%1]-[Master.%2]-[%3]").arg(rest.total, rest.other, rest.ahead.text())
                       : "[0]");
    if (rest.counted && rest.paid > *rest.counted) takeRest(call, u'[' + rest.counted->text() + u']');
    const CardMoney& card = call.state.card;
    if (rest.amount == card.field && rest.paid < card.sum()) takeRest(call, u'[' + card.sum().text() + u']');
}
