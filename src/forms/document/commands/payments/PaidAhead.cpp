#include "forms/document/commands/payments/PaidAhead.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "catalog/DocumentKinds.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase customerPaidAhead{
    u"«%1» پیش‌تر %2 پرداخته بود. آیا اکنون فقط %3 پرداخت شد؟",
    u"%1 had paid %2 ahead. Were only %3 paid now?", u"كان «%1» قد دفع %2 مقدما. هل دفع الآن %3 فقط؟"},
    customerPaidAll{
        u"«%1» پیش‌تر %2 پرداخته بود. آیا همه این برگه با آن پرداخت شد؟",
        u"%1 had paid %2 ahead. Did that pay for all of this?",
        u"كان «%1» قد دفع %2 مقدما. هل دفع بذلك هذا المستند كله؟"},
    supplierPaidAhead{
        u"به «%1» پیش‌تر %2 پرداخته شده بود. آیا اکنون فقط %3 پرداخت شد؟",
        u"%1 had got %2 ahead. Were only %3 paid now?", u"كان «%1» قد تسلم %2 مقدما. هل دفع الآن %3 فقط؟"},
    supplierPaidAll{
        u"به «%1» پیش‌تر %2 پرداخته شده بود. آیا همه این برگه با آن پرداخت شد؟",
        u"%1 had got %2 ahead. Did that pay for all of this?",
        u"كان «%1» قد تسلم %2 مقدما. هل دفع بذلك هذا المستند كله؟"};

// Staff and others have money on their accounts that was never meant for goods.
bool maySettleAhead(const DocumentCall& call) {
    const QString party = call.header(u"SubjectCode");
    if (!call.header(u"ExchangeName").isEmpty()) return false;  // it is worth another amount than on that day
    return isSale(call.form) ? isCustomer(party) && !isWalkIn(call)
                             : isInvoice(call.form, purchaseKind) && isSupplier(party);
}

// The balance on show spares most documents a question to the books.
bool mayHaveMoneyHere(const DocumentCall& call) {
    const QString side = call.header(u"MondehPreT");
    return side.isEmpty() || side == messageText(isSale(call.form) ? messages::credit : messages::debit).trimmed();
}

// What we owe a customer for goods of his, or a supplier owes for ours, is no advance.
Amount openTheOtherWay(const DocumentCall& call) {
    const bool sells = isSale(call.form);
    const Amount balance =
        balanceOfLines("Documents", sql("SubjectCode=%s And (AType In (%n,%n) Or SType In (%c))",
                                        call.header(u"SubjectCode"), sells ? purchaseKind : saleKind,
                                        sells ? purchaseReturnKind : saleReturnKind, sells ? "5,6" : "2,3"));
    return std::max(sells ? -balance : balance, Amount());
}

// A stored document that was paid took no more of it than it left open.
Amount openBesidePayment(const DocumentCall& call, const QString& cash, const Amount& ahead) {
    const TZyQuery stored = storedHeader(call);
    if (stored.atEnd() || stored.text(u"SubjectCode").trimmed() != call.header(u"SubjectCode")) return ahead;
    const Amount paid = amountOrZero(stored.text(cash)) + amountOrZero(stored.text(call.state.card.field));
    return paid.isZero() ? ahead : std::min(ahead, amountOrZero(stored.text(u"C1")) - paid);
}

// Until it is more or less, it is the same one.
QString depositOf(const DocumentCall& call, const Amount& balance) {
    return QStringList{session().CurrentDatabaseName, call.header(u"SubjectCode"), balance.text()}.join(u' ');
}

QString question(const DocumentCall& call, const Amount& ahead, const Amount& due) {
    const bool sells = isSale(call.form);
    const QString party = call.header(u"SubjectName"), before = FormatThousands(ahead.text());
    if (due.isZero()) return (sells ? customerPaidAll : supplierPaidAll).text().arg(party, before);
    return (sells ? customerPaidAhead : supplierPaidAhead).text().arg(party, before, FormatThousands(due.text()));
}

// Amounts that follow the total go on doing so; typed ones don't.
void payOnly(DocumentCall& call, const QString& cash, const Amount& ahead, const Amount& due) {
    const QString& card = call.state.card.field;
    RestOfTotal& rest = call.state.rest;
    const bool wasTyped = rest.amount.isEmpty();
    if (wasTyped) {
        const bool byCard = paidIn(call, cash).isZero();
        rest = {.amount = byCard ? card : cash, .other = byCard ? cash : card, .total = "C1"};
    }
    rest.ahead = due.isZero() ? ahead : paidIn(call, rest.total) - due;  // more than enough pays what is added, too
    if (paidIn(call, rest.other) > due) call.setHeader(rest.other, due.text());
    takeRestOrNothing(call);
    if (wasTyped) rest = {.ahead = rest.ahead};  // the card terminal isn't sent what was wholly paid before
}

// "All" means all again when the document has become another party's.
void forgetFormerAdvance(DocumentCall& call, const Amount& ahead) {
    RestOfTotal& rest = call.state.rest;
    if (rest.ahead.isZero() || rest.ahead == ahead) return;
    rest.ahead = {};
    if (!rest.amount.isEmpty()) takeRestOrNothing(call);
}

}  // namespace

Amount paidAhead(const DocumentCall& call, const QString& cash) {
    if (call.state.rest.besidesOthers || !maySettleAhead(call) || !mayHaveMoneyHere(call)) return {};
    const Amount owed = owedBesides(call), balance = isSale(call.form) ? -owed : owed;
    if (balance <= Amount() || session().keptAdvances.contains(depositOf(call, owed))) return {};
    // Who has paid for a cheque that bounced gets it back later, and only then does his account say so.
    const Amount bounced = isSale(call.form) ? bouncedChequesOf(call.header(u"SubjectCode")) : Amount();
    const Amount ahead = balance - openTheOtherWay(call) - bounced;
    return std::max(openBesidePayment(call, cash, ahead), Amount());
}

void askAboutAdvance(DocumentCall& call, const QString& cash) {
    const Amount ahead = paidAhead(call, cash);
    forgetFormerAdvance(call, ahead);
    const Amount total = paidIn(call, "C1"), now = paidIn(call, cash) + paidIn(call, call.state.card.field),
                 due = std::max(total - ahead, call.state.card.sum());
    if (total <= Amount() || now < total || due >= now || ahead.isZero()) return;
    if (confirmUsual(question(call, ahead, due)))
        payOnly(call, cash, ahead, due);
    else
        session().keptAdvances << depositOf(call, owedBesides(call));
}
