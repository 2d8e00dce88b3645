// How invoices and returns are paid: what the keys "All cash" (F4) and "All by card" (F5) write, what the user is
// asked, and what the books hold then.
//
// What cash and card amount leave of the total stands on the party's account. A walk-in customer has none: at the save,
// what he doesn't pay by card counts as cash. Whoever types the whole total as one payment, where the other one had
// paid it, corrects the way: the other one becomes 0, but for what the card terminal took.
//
// Due is the total, less the party's money on the account that is meant for the document (PaperInBooks::ahead): for a
// return, what is still owed for its goods. What we owe a customer for his own goods is meant for a sale only if that
// costs more than they do; what a supplier owes for goods that he bought is never meant for a purchase.
//
// Whether the money is meant so, the user is asked once for each party while the document is on show, mostly at the
// save. Until then, the keys take the total. Who opens the document again and adds to it may be asked again.
//
// Before these questions, he may be asked whether the document is the next one (NextParty.cpp), or whether the same
// money was entered twice (commands/again). Who pays a stored document with a key and, without saving it, types the
// next party or scans goods is asked about that payment: Enter saves it with that document and begins the next one.
// After a "No" he is asked whether to discard it, with No in front. If it stays, a party that he typed in its field is
// taken as a correction of that document, too.
//
// The card terminal has questions of its own (AtTerminal.cpp). A card amount below what it took counts only if it gave
// back the rest: that is asked with No in front (CardMoney.cpp).
#include "actions/Command.h"
#include "forms/document/commands/payments/PaidPaper.h"
#include "session/Services.h"

#include <span>

namespace {

// A row of the tables for the keys: a situation, and the amount that it gives.
struct Row {
    bool holds;
    Amount amount;
};

// Amount of the first row that holds. The last one always does.
Amount amountBy(std::initializer_list<Row> rows) {
    return std::ranges::find(rows, true, &Row::holds)->amount;
}

// First table for the keys: how much of a payment counts as made before the key. An amount follows the total if a key
// has written it since the document was opened, also before a save, and the user has typed nothing over it.
//
// The key that comes next, and the same one again, begin from what was paid before the first: a wrong key leaves no
// trace, also a saved one. Once the total of the saved document changes, the table is asked anew.
Amount paidBefore(const DocumentCall& call, const PaidPaper& paper, const QString& field) {
    const Amount shown = headerAmount(call, field), stored = storedAs(paper.books.stored, field);
    const bool follows = takesRest(call, field), isCard = field == paper.card;
    return amountBy({{field == paper.cash && paper.isCashUnsure(), Amount()},   // a walk-in customer's, perhaps not paid yet
                     {follows && isCard, stored},         // the card was charged at the save
                     {follows, std::min(stored, shown)},  // cash is handed over now, when the bill is cheaper
                     {true, shown}});                     // typed, or paid before the document was opened
}

// Second table for the keys: what the other payment keeps. The key's own one takes the rest of what is due. Below 0, it
// comes back that way.
Amount keptOtherWay(const DocumentCall& call) {
    RestOfTotal& rest = call.state.rest;
    const Amount fromAccount = paidAhead(call).amount, due = totalOf(call) - fromAccount,
                 thisWay = rest.before->amounts[rest.field], otherWay = rest.before->amounts[rest.otherField];
    const bool isAllOtherWay = thisWay.isZero() && otherWay >= due;
    return amountBy(
        {{fromAccount < Amount(), otherWay},                    // cash was left on the account: nothing changes
         {rest.before->stored[rest.otherField] > due, otherWay},  // the bill got cheaper: the difference comes back
         {isAllOtherWay, rest.earlierParts[rest.otherField]},   // nothing is open: all is paid the key's way instead
         {true, otherWay}});                                    // the key pays the rest
}

enum class Front { No, Yes };

// A row of the tables of questions, which are asked in their order. `asks` gives no text where there is nothing to ask.
struct Question {
    PaymentQuestion (PaidPaper::*asks)() const;
    Front front;  // the button that Enter presses
    void (PaidPaper::*yes)(const PaymentQuestion& asked);
    void (PaidPaper::*no)(const PaymentQuestion& asked);
};

using Paper = PaidPaper;

constexpr Question whenKeyIsPressed[] = {
    // A walk-in customer's save has counted cash that nobody may have paid yet. Now "All by card" is pressed, and the
    // total is more than that cash. He is asked once, however often the keys are pressed.
    {&Paper::walkInsCash, Front::No, &Paper::wasPaid, &Paper::wasNotPaid},
    // Money or goods came since the save, and less is open of the document than then.
    {&Paper::settledSince, Front::No, &Paper::paysAll, &Paper::paysWhatIsOpen},
};

constexpr Question whenPartIsTyped[] = {
    // On a later day than the last save, an amount is typed over a stored payment, and isn't more than is open. What a
    // key has written for the other payment counts as open, and takes what is left after the answer.
    {&Paper::typedOverPart, Front::Yes, &Paper::addsToStored, &Paper::replacesStored},
    {&Paper::typedOverPart, Front::Yes, &Paper::addsToStored, &Paper::replacesStored},
};

constexpr Question beforeSave[] = {
    // A walk-in customer's stored document gets another party, and has cash.
    {&Paper::getsName, Front::No, &Paper::staysPaid, &Paper::staysOpen},
    // Cash and card amount pay the total, though the party has money on the account that may be meant for the document.
    // "Yes" lowers the key's payment first, or else the cash, and then the other one, but neither below 0. Of a return
    // that was stored as paid, the money is out: nothing is asked, also when it gets another party.
    {&Paper::paysAllThoughAhead, Front::Yes, &Paper::paysOnlyRest, &Paper::paysAll},
    // A walk-in customer's cash is typed, and less than is due.
    {&Paper::walkInPaysLess, Front::No, &Paper::restIsCash, &Paper::stopsSave},
    // Stored cash had paid all, and after a correction it is more than is due.
    {&Paper::correctedBelowPaid, Front::Yes, &Paper::followsTotal, &Paper::staysOnAccount},
    // The card terminal took the whole total, and cash is typed besides that settles no older debt.
    {&Paper::paidAtTerminal, Front::Yes, &Paper::comesBack, &Paper::staysOnAccount},
    // Typed cash, or a stored part, is more than a customer owes for this document and besides. Suppliers may be paid
    // ahead, and a debt in a currency grows with its rate.
    {&Paper::moreThanHeOwes, Front::No, &Paper::comesBack, &Paper::staysOnAccount},
};

void ask(PaidPaper& paper, std::span<const Question> questions) {
    for (const Question& question : questions) {
        const PaymentQuestion asked = (paper.*question.asks)();
        if (asked.text.isEmpty()) continue;
        const bool isYes = question.front == Front::Yes ? confirmUsual(asked.text) : confirm(asked.text);
        (paper.*(isYes ? question.yes : question.no))(asked);
    }
}

// Whether the payments still are as the last key left them, with nothing open. Once the total of a saved document changes, its stored
// payments are what was paid before.
bool isAsKeyLeftIt(const DocumentCall& call, const PaidPaper& paper) {
    const RestOfTotal& rest = call.state.rest;
    const Amount total = totalOf(call), paid = headerAmount(call, paper.cash) + headerAmount(call, paper.card);
    return rest.before && !rest.field.isEmpty() && paid == paidAhead(call).due(total) &&
           headerAmount(call, rest.otherField) == rest.before->otherThen &&
           (rest.wasPressed || total == totalOf(paper.books.stored));
}

PaidBeforeKey readPaidBefore(const DocumentCall& call, const PaidPaper& paper) {
    PaidBeforeKey before;
    for (const QString& field : {paper.cash, paper.card}) {
        before.amounts[field] = paidBefore(call, paper, field);
        before.stored[field] = std::min(before.amounts[field], storedAs(paper.books.stored, field));
    }
    if (paper.isCashUnsure()) before.unsure = headerAmount(call, paper.cash);
    return before;
}

void payRest(DocumentCall& call) {
    const QString field = call.p1.section(u'.', -1), other = call.p2.section(u'.', -1);
    PaidPaper paper(call, field == call.state.card.field ? other : field);
    RestOfTotal& rest = call.state.rest;
    if (!isAsKeyLeftIt(call, paper)) rest.before = readPaidBefore(call, paper);
    rest.field = field;
    rest.otherField = other;
    rest.totalField = call.p3.section(u'.', -1);
    rest.counted.reset();
    rest.wasPressed = true;
    paper.noteKnownAhead();
    ask(paper, whenKeyIsPressed);
    call.run("Math", "Master." + other, u'[' + keptOtherWay(call).text() + u']');
    if (other == call.state.card.field) mayLowerCard(call);
    takeRest(call);
    rest.before->otherThen = headerAmount(call, other);
}

// The whole total, typed as one payment where the other one had paid it, corrects the way: the other one becomes 0, but
// for what the card terminal took.
void replaceOtherWay(DocumentCall& call) {
    const CardMoney& card = call.state.card;
    const QString cash = invoiceMoney::inCash;
    const Amount total = totalOf(call);
    const bool isPaidTwice =
        !total.isZero() && headerAmount(call, cash) == total && headerAmount(call, card.field) == total;
    const bool isCashTyped = call.state.typed.has(cash), isCardTyped = call.state.typed.has(card.field);
    if (isPaidTwice && isCashTyped != isCardTyped && (isCardTyped || card.payments.empty()))
        call.setHeader(isCashTyped ? card.field : cash, "0");
}

// Lets the payment of "All cash" or "All by card" follow the total, until the user types another amount over it.
void followTotal(DocumentCall& call) {
    replaceOtherWay(call);
    RestOfTotal& rest = call.state.rest;
    if (rest.field.isEmpty()) return;
    call.state.typed.has(rest.field) ? rest.field.clear() : takeRest(call);
}

void askWhetherPaid(DocumentCall& call) {
    PaidPaper paper(call, call.p1.section(u'.', -1), call.value(call.p2).trimmed());
    ask(paper, whenPartIsTyped);
    mayLowerCard(call);
    if (takesRest(call, call.state.rest.field)) takeRest(call);
    ask(paper, beforeSave);
}

}  // namespace

extern const Commands documentRestCommands = {
    {"PayRest", In::Documents, "amount; other amount; total",
     "The amount takes what is open of the total today, or all where nothing is, and FollowTotal keeps it so", payRest},
    {"FollowTotal", In::Documents, "",
     "The amount of PayRest follows the total, until another is typed or another document comes. The whole total, typed "
     "as one payment, replaces the other one",
     followTotal},
};

extern const Commands documentPaidQuestionCommands = {
    {"AskWhetherPaid", In::Documents, "amount; account of walk-in customers",
     "When their stored document is another customer's now, asks whether the amount was paid; else it becomes 0. Asks "
     "about one that was typed since the save when they pay less than all, or another customer more than he owes, "
     "whether it came besides what was stored on an earlier day, about what a correction leaves too much, and whether "
     "all was paid now by somebody who had paid ahead",
     askWhetherPaid},
};
