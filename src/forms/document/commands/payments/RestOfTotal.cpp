#include "forms/document/commands/payments/RestOfTotal.h"

#include "catalog/DocumentKinds.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "toolkit/values/AmountRules.h"

Amount PaidAhead::due(const Amount& total) const {
    return std::max(total - amount, std::min(total, paid));
}

PaidAhead paidAhead(const DocumentCall& call) {
    const std::optional<PaidAhead>& known = call.state.rest.ahead;
    return known && known->party == call.header(u"SubjectCode") ? *known : PaidAhead();
}

bool takesRest(const DocumentCall& call, const QString& field) {
    return !field.isEmpty() && call.state.rest.field == field && !call.state.typed.has(field);
}

Amount paidInBooks(const DocumentCall& call, const QString& field) {
    const std::optional<PaidBeforeKey>& before = call.state.rest.before;
    if (call.state.FactorMode != FmEditMode) return {};
    return before ? before->amounts.value(field) : amountOrZero(call.savedHeader(field));
}

// Of cash and card payment, the one that takes the rest falls below 0 only if the stored part of the other is more than
// is due: that money was really paid, and comes back. The command Math rounds the amount like the total.
void takeRest(DocumentCall& call) {
    const RestOfTotal& rest = call.state.rest;
    if (!takesRest(call, rest.field)) return;
    const Amount due = paidAhead(call).due(headerAmount(call, rest.totalField)),
                 byOther = headerAmount(call, rest.otherField),
                 storedOther = rest.counted ? Amount() : paidInBooks(call, rest.otherField);
    Amount left = due - byOther;
    if (left < Amount()) left = std::min(due - std::min(byOther, storedOther), Amount());
    if (rest.counted) left = std::min(left, *rest.counted);
    const CardMoney& card = call.state.card;
    if (rest.field == card.field && !card.payments.empty()) left = std::max(left, card.sum());
    call.run("Math", "Master." + rest.field, u'[' + left.text() + u']');
}

namespace {

// Payment that the user has typed for the next document. 0: the field still has the former document's payment, or an
// amount that the program has worked out.
Amount typedForNext(const DocumentCall& call, const QString& field) {
    return call.state.typed.has(field) ? headerAmount(call, field) : Amount();
}

}  // namespace

void payNextPaper(DocumentCall& call) {
    if (!isSale(call.form) && !isInvoice(call.form, saleReturnKind) && !isPurchase(call)) return;
    RestOfTotal& rest = call.state.rest;
    CardMoney& card = call.state.card;
    std::erase_if(card.payments, &CardMoney::Payment::isStored);
    card = {.field = card.field, .payments = card.payments, .denied = card.denied};
    const QString cash = invoiceMoney::inCash;
    call.setHeader(cash, typedForNext(call, cash).text());
    call.setHeader(card.field, std::max(typedForNext(call, card.field), card.sum()).text());
    rest = rest.wasPressed ? RestOfTotal{.field = rest.field,
                                         .otherField = rest.otherField,
                                         .totalField = rest.totalField,
                                         .wasPressed = true}
                           : RestOfTotal();
    takeRest(call);
    const QString afterCard = QStringLiteral("[Master.%1]-[Master.%2]").arg(invoiceMoney::total, card.field),
                  ofCash = "Master." + cash, ofAccount = "Master." + invoiceMoney::onAccount;
    call.run("Math", ofAccount, afterCard + "-[" + ofCash + "]");
    const bool isBeingSaved = !call.state.untilSaved.empty();
    for (auto& [field, value] : call.state.untilSaved) value = call.header(field);
    // A walk-in customer pays the rest in cash. The script of the running save has set that cash for the former
    // document, and doesn't come back to it for the new one.
    if (!isBeingSaved || !isWalkIn(call)) return;
    call.run("Math", ofCash, afterCard);
    call.run("Math", ofAccount, "[0]");
}
