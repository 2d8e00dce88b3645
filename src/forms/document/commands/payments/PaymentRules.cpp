// How invoices and returns are paid:
//
//   1. What is typed is what was paid. The party's account gets what cash and card amount leave of the total, or have
//      too much.
//   2. "All cash" (F4) and "All by card" (F5) take what is open, or give back what is too much. With nothing open, the
//      way was wrong, and all of it was paid this way.
//   3. Only the save asks, and only where money would be lost or count twice: see beforeSave.
//
// The key's payment follows the total until another amount is typed. A second key begins from what was paid before the
// first one, so a wrong key leaves no trace.
//
// A walk-in customer's saves count as cash what wasn't paid by card, since nothing stands on his account. He may not
// have paid it yet, as at a restaurant's table: "All by card" takes that, too, unless a scan or the card terminal shows
// that he stood at a till.
#include "actions/Command.h"
#include "forms/document/commands/payments/PaidPaper.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"

#include <span>

namespace {

struct Question {
    PaymentQuestion (PaidPaper::*asks)() const;  // no text: there is nothing to ask
    void (PaidPaper::*yes)(const PaymentQuestion& asked);
    void (PaidPaper::*no)(const PaymentQuestion& asked);
};

using Paper = PaidPaper;

// An amount is typed over a stored payment of the same way, on a later day than the last save, and isn't more than is
// open. "Did it come besides?"
constexpr Question aboutParts[] = {
    {&Paper::cashOverStored, &Paper::addsToStored, &Paper::staysAsTyped},
    {&Paper::cardOverStored, &Paper::addsToStored, &Paper::staysAsTyped},
};

constexpr Question beforeSave[] = {
    // A walk-in customer's stored document gets another party, and has cash. "Was it really paid?"
    {&Paper::getsName, &Paper::staysAsTyped, &Paper::staysOpen},
    // A card amount is typed that is more than a customer owes for this document and besides. "Does the difference stay
    // on the account?" It may be the next customer's code.
    {&Paper::cardBeyondDebts, &Paper::paysAll, &Paper::stopsSave},
    // All is paid, though money or goods that came before, or since the last save, may be meant for it. "Was only the
    // rest paid now?"
    {&Paper::paysAllThoughAhead, &Paper::paysOnlyRest, &Paper::paysAll},
    // A walk-in customer's cash is typed, and less than is due. "The rest counts as cash, too. Go on?"
    {&Paper::walkInPaysLess, &Paper::staysAsTyped, &Paper::stopsSave},
    // There is more cash than is due: the document costs less now, all was paid by card after all, or somebody typed
    // what he was handed. "Did the difference come back as change?"
    {&Paper::cashBeyondDue, &Paper::comesBack, &Paper::staysAsTyped},
};

void ask(DocumentCall& call, PaidPaper& paper, std::span<const Question> questions) {
    QSet<QString>& answered = call.state.typed.answered;
    for (const Question& question : questions) {
        const PaymentQuestion asked = (paper.*question.asks)();
        if (asked.text.isEmpty() || answered.contains(asked.text)) continue;
        const bool isYes = asked.isUsual ? confirmUsual(asked.text) : confirm(asked.text);
        const auto answer = isYes ? question.yes : question.no;
        (paper.*answer)(asked);
        if (answer == &Paper::stopsSave) return;
        answered << asked.text << (paper.*question.asks)().text;  // the same, asked of the amount that he gets now
    }
}

PaidBeforeKey readPaidBefore(const DocumentCall& call, const PaidPaper& paper, const Amount& due) {
    PaidBeforeKey before;
    for (const QString& field : {paper.cash, paper.card}) {
        const Amount shown = headerAmount(call, field), stored = paidInBooks(call, field);
        // A payment that has followed the total since the save was made as it is stored. But only as much cash was
        // handed over as the lower total took.
        const bool isMade = takesRest(call, field) && (field == paper.card || stored < shown);
        before.amounts[field] = isMade ? stored : std::min(shown, std::max(stored, due));
    }
    if (!paper.isCashUnsure()) return before;
    // Whoever pays all by card now hasn't paid in cash.
    const Amount inCash = headerAmount(call, paper.cash),
                 cameByCard = headerAmount(call, paper.card) - paidInBooks(call, paper.card);
    before.unsure = std::clamp(inCash, Amount(), std::max(due - cameByCard, Amount()));
    before.amounts[paper.cash] = std::min(inCash, Amount());  // below 0, it was given back
    return before;
}

void payRest(DocumentCall& call) {
    const QString field = call.p1.section(u'.', -1), other = call.p2.section(u'.', -1),
                  total = call.p3.section(u'.', -1);
    PaidPaper paper(call, field == call.state.card.field ? other : field);
    paper.noteKnownAhead();
    const PaidAhead ahead = paidAhead(call);
    const Amount due = ahead.due(headerAmount(call, total));
    RestOfTotal& rest = call.state.rest;
    rest.wasPressed = true;
    const bool isStillPaid = headerAmount(call, field) + headerAmount(call, other) == due;
    if (!isStillPaid)
        rest.before.reset();
    else if (takesRest(call, field))
        return;  // the same key again
    if (!rest.before) rest.before = readPaidBefore(call, paper, due);
    const Amount thisWay = rest.before->amounts[field] + rest.before->unsure, otherWay = rest.before->amounts[other];
    const bool isOpen = otherWay < due || paidInBooks(call, other) > due || !ahead.paid.isZero();
    rest = {.field = field,
            .otherField = other,
            .totalField = total,
            .ahead = rest.ahead,
            .wasPressed = true,
            .before = rest.before};
    call.run("Math", "Master." + other, u'[' + (isOpen || !thisWay.isZero() ? otherWay : Amount()).text() + u']');
    if (other == call.state.card.field && !mayLowerCard(call)) return rest.end();
    call.state.typed.forget(field);
    takeRest(call);
}

// The whole total, typed as one payment where the other one had paid it, corrects the way: the other one becomes 0, but
// for what the card terminal took.
void replaceOtherWay(DocumentCall& call) {
    const CardMoney& card = call.state.card;
    const QString cash = invoiceMoney::inCash;
    const Amount total = totalOf(call);
    const bool isPaidTwice = headerAmount(call, cash) == total && headerAmount(call, card.field) == total;
    const bool isCashTyped = call.state.typed.has(cash), isCardTyped = call.state.typed.has(card.field);
    if (isPaidTwice && isCashTyped != isCardTyped && (isCardTyped || card.payments.empty()))
        call.setHeader(isCashTyped ? card.field : cash, "0");
}

// Lets the payment of "All cash" or "All by card" follow the total, until the user types another amount over it.
void followTotal(DocumentCall& call) {
    replaceOtherWay(call);
    RestOfTotal& rest = call.state.rest;
    const bool hasOtherTotal = totalOf(call) != amountOrZero(call.savedHeader(invoiceMoney::total));
    if (call.state.typed.has(rest.field)) rest.end();
    // What is typed behind the key, or was saved when the total was another one, is what was paid.
    const bool isTypedBehind = rest.before && call.state.typed.has(rest.otherField) &&
                               headerAmount(call, rest.otherField) != rest.before->amounts[rest.otherField];
    if (isTypedBehind || (hasOtherTotal && !rest.wasPressed)) rest.before.reset();
    if (rest.field.isEmpty()) return;
    PaidPaper(call, invoiceMoney::inCash).noteKnownAhead();
    takeRest(call);
}

void askWhetherPaid(DocumentCall& call) {
    PaidPaper paper(call, call.p1.section(u'.', -1), call.value(call.p2).trimmed());
    ask(call, paper, aboutParts);
    mayLowerCard(call);
    takeRest(call);
    ask(call, paper, beforeSave);
}

}  // namespace

extern const Commands documentRestCommands = {
    {"PayRest", In::Documents, "amount; other amount; total",
     "The amount takes what is open of the total, or all where nothing is, and FollowTotal keeps it so", payRest},
    {"FollowTotal", In::Documents, "",
     "The amount of PayRest follows the total, until another is typed or another document comes. The whole total, typed "
     "as one payment, replaces the other one",
     followTotal},
};

extern const Commands documentPaidQuestionCommands = {
    {"AskWhetherPaid", In::Documents, "amount; account of walk-in customers",
     "Asks about payments before a save, where money would be lost or count twice: paid besides a stored part, paid "
     "before, given back as change, or not paid at all",
     askWhetherPaid},
};
