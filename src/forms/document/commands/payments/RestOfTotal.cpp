// All in cash, or all by card: an amount that goes on taking what the other one leaves of the total.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/payments/OpenToday.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "posting/settling/OpenPapers.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase wasPaidSince{
    u"هنگام ذخیره این برگه %1 از آن باز بود و امروز %2 باز است: از آن پس پرداخت شده یا کالا برگشته است.\rآیا باز هم %1 همراه خود "
    u"برگه پرداخت شده است؟",
    u"When this document was saved, %1 of it was open. Today it is %2: money or goods came since.\rWas %1 paid with the "
    u"document all the same?",
    u"عند حفظ هذا المستند كان %1 منه مفتوحا، واليوم %2: وصل مال أو بضاعة منذ ذلك الحين.\rهل دفع %1 مع المستند رغم ذلك؟"};

void hold(const DocumentCall& call, const QString& field) {
    auto& held = call.state.untilSaved;
    if (std::ranges::find(held, field, &std::pair<QString, QString>::first) == held.end())
        held.emplace_back(field, call.header(field));
}

// Who wants to pay by card fills an empty amount with what is due. What the terminal took already is no reason to take
// nothing more, once the document was changed or opened again. What the walk-in customer left then he has paid in cash.
void emptyWhatWasTaken(const DocumentCall& call) {
    const CardMoney& card = call.state.card;
    const Amount left = leftToPay(call), inCash = isWalkIn(call) ? card.left.value_or(Amount()) : Amount();
    if (card.payments.empty() || paidIn(call, card.field) != card.sum() || left <= inCash || card.left == left) return;
    call.setHeader(card.field, {});
    if (!isWalkIn(call)) return;
    hold(call, "C2");
    call.setHeader(u"C2", inCash.text());
}

void holdUntilSaved(DocumentCall& call) {
    for (const QString& field : itemsOf(call.p1, u",")) {
        hold(call, field);
        if (field == call.state.card.field) emptyWhatWasTaken(call);
    }
}

// Beside what was paid ahead. Also of the total that is stored, when rows were corrected since.
bool isAll(const DocumentCall& call, const QString& amount, const QString& total) {
    const Amount paid = paidIn(call, amount);
    if (paid + call.state.rest.ahead >= paidIn(call, total)) return true;
    const TZyQuery stored = storedHeader(call);
    return !paid.isZero() && !stored.atEnd() && paid == amountOrZero(stored.text(amount)) &&
           paid == amountOrZero(stored.text(total));
}

// Or brought something back.
bool hasPaidSince(const DocumentCall& call, const TZyQuery& stored) {
    const bool owesUs = isSale(call.form) || isInvoice(call.form, purchaseReturnKind);
    const TZyQuery lines =
        companyRecords(sql("Select Top 1 DocCode From Documents Where SubjectCode=%s And %c>0 And DocCode>"
                           "(Select Max(o.DocCode) From Documents o Where o.RasidNum=%n)",
                           stored.text(u"SubjectCode").trimmed(), owesUs ? "Bestankar" : "Bedehkar",
                           CleanTextToInt64(stored.text(u"RasidNum"))));
    return !lines.atEnd();
}

// What came in since the document was stored would be booked twice. Of what was there before, the save asks.
bool mayPayRest(const DocumentCall& call, RestOfTotal& rest) {
    const TZyQuery stored = storedHeader(call);
    if (stored.atEnd() || paidIn(call, rest.amount) + paidIn(call, rest.other) >= paidIn(call, rest.total)) return true;
    const auto amountIn = [&](const QString& field) { return amountOrZero(stored.text(field)); };
    const Amount left = amountIn(rest.total) - amountIn(rest.amount) - amountIn(rest.other);
    const Amount open =
        OpenPapers(DmHesab().connection(), session().ActiveYear, {stored.text(u"SubjectCode").trimmed()})
            .find(stored.text(u"SubjectCode"), call.form.AType, stored.text(u"FactorNum"))
            .value_or(left);
    if (open >= left || !hasPaidSince(call, stored)) return true;
    rest.besidesOthers = confirm(wasPaidSince.text().arg(FormatThousands(left.text()), FormatThousands(open.text())));
    return rest.besidesOthers;
}

// Who has paid all of it the other way has changed his mind. What the card terminal took it must have given back.
void payRest(DocumentCall& call) {
    RestOfTotal& rest = call.state.rest;
    rest = {.amount = call.p1.section(u'.', -1),
            .other = call.p2.section(u'.', -1),
            .total = call.p3.section(u'.', -1),
            .ahead = rest.ahead,
            .besidesOthers = rest.besidesOthers,
            .wasPressed = true};
    if (!mayPayRest(call, rest)) {
        rest = {};
        return call.stop();
    }
    if (isAll(call, rest.other, rest.total)) {
        const Amount taken = rest.other == call.state.card.field ? call.state.card.sum() : Amount();
        const bool isPart = taken < paidIn(call, rest.total);
        call.run("Math", "Master." + rest.other, isPart ? u'[' + taken.text() + u']' : "[0]");
        mayLowerCard(call);
    }
    takeRestOrNothing(call);
}

void followTotal(DocumentCall& call) {
    mayLowerCard(call);
    RestOfTotal& rest = call.state.rest;
    if (rest.amount.isEmpty()) return;
    const Amount otherChange =
        paidIn(call, rest.other) - rest.byOther;  // a save cuts the fraction of a typed amount off
    if (paidIn(call, rest.amount) != rest.paid || otherChange >= Amount(1) || otherChange <= Amount(-1)) {
        rest = {};
        return;
    }
    takeRestOrNothing(call);
}

}  // namespace

// Also in the midst of a save, which has reckoned the walk-in customer's cash already.
void payNextPaper(DocumentCall& call) {
    if (!isSale(call.form) && !isInvoice(call.form, saleReturnKind) && !isPurchase(call)) return;
    RestOfTotal& rest = call.state.rest;
    CardMoney& card = call.state.card;
    std::erase_if(card.payments, &CardMoney::Payment::isStored);
    card = {.field = card.field, .payments = card.payments, .denied = card.denied};
    call.state.paidByWalkIn.clear();
    const QString cash = QStringLiteral("C2");
    call.setHeader(cash, QStringLiteral("0"));
    call.setHeader(card.field, card.sum().text());
    rest = rest.wasPressed
               ? RestOfTotal{.amount = rest.amount, .other = rest.other, .total = rest.total, .wasPressed = true}
               : RestOfTotal();
    if (!rest.amount.isEmpty()) takeRestOrNothing(call);
    const QString afterCard = QStringLiteral("[Master.C1]-[Master.%1]").arg(card.field);
    call.run("Math", "Master.C5", afterCard + "-[Master.C2]");
    const bool isBeingSaved = !call.state.untilSaved.empty();
    for (auto& [field, value] : call.state.untilSaved) value = call.header(field);
    if (!isBeingSaved || !isWalkIn(call)) return;
    call.run("Math", "Master.C2", afterCard);
    call.run("Math", "Master.C5", "[0]");
}

extern const Commands documentRestCommands = {
    {"UntilSaved", In::Documents, "header fields",
     "What the script writes into them from here on goes back, unless it saves the document. A card amount that the "
     "terminal took is emptied first when more is due",
     holdUntilSaved},
    {"PayRest", In::Documents, "amount; other amount; total",
     "The amount takes what the other one leaves of the total, or all, and FollowTotal keeps it so", payRest},
    {"FollowTotal", In::Documents, "",
     "The amount of PayRest follows the total, until another is typed or another document comes", followTotal},
};
