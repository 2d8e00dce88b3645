// How invoices and returns are paid: what the keys "All cash" (F4) and "All by card" (F5) write, what the user is
// asked, and what the books hold then. In purchases F5 pays by bank, and in returns both keys pay out.
//
// What cash and card amount leave of the total stands on the party's account; below 0, the party has money there.
// Without a key or a typed amount, all of it does.
//
// The walk-in customer is the account that the settings name for sales without a name. Nothing ever stands on it: at
// the save, what he doesn't pay by card counts as cash, also if the total has changed. He is asked no question below
// but those that name him.
//
// A key pays what is open, and a part that was paid before stays as it was. Its payment follows the total from then on,
// also behind a save, until the user types another amount over it or opens the document again. After that, payments
// stay as they are, and a change of the total is open, or too much, until somebody presses a key or types an amount.
//
// Typing writes the amount as it is. Only the whole total, typed as one payment where the other one had paid it, also
// corrects the way: the other one becomes 0, but for what the card terminal took.
//
// Money on the account is asked about before it pays for a document (PaperInBooks::ahead says which). A customer may
// have left some ahead, by a receipt or cheque, or with an earlier invoice; and a supplier may have got some ahead. We
// may owe a customer for his own goods: that counts if this sale costs more than they do. Returned goods come off their
// invoice if that is still open; if it was paid, they are paid out, whatever the customer owes besides. What a supplier
// owes for goods that he bought never counts, nor does money in a currency.
//
// An answer holds for its party while the document is on show. Whoever opens it again and adds to it may be asked
// again; who only makes it cheaper isn't.
//
// Other questions come first: whether the document is the next one (NextParty.cpp), which two of party, day and rows
// begin, and whether the same money was entered twice (commands/again). Who pays a stored document with a key and,
// without saving it, types the next party or scans goods is asked about that payment: Enter saves it with that document
// and begins the next one. After a "No" he is asked whether to discard it, with No in front. If it stays, a party that
// he typed in its field is taken as a correction of that document, too.
//
// The card terminal has questions of its own (AtTerminal.cpp). What it took stays paid by card when the total comes
// down: a named customer has the difference on his account, and a walk-in customer's save is refused, since he needs a
// sales return. If the user lowers the card amount itself, by typing or by "All cash", he is asked whether the terminal
// gave the money back, with No in front (CardMoney.cpp).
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

// First table for the keys: how much of a payment counts as paid before the key. An amount follows the total if a key
// has written it since the document was opened, also before a save, and the user has typed nothing over it.
//
// The key that comes next, and the same one again, begin from what was paid before the first: a wrong key leaves no
// trace, also a saved one. Once the total of the saved document changes, the table is asked anew.
Amount paidBefore(const DocumentCall& call, const PaidPaper& paper, const QString& field) {
    const Amount shown = headerAmount(call, field), stored = storedAs(paper.books.stored, field);
    const bool isUnsure = field == paper.cash && paper.isCashUnsure(), follows = takesRest(call, field);
    return amountBy({
        // A walk-in customer's save has counted cash that nobody may have paid yet.
        {isUnsure, Amount()},
        // The card was charged at the save, and a lower total changes nothing of that.
        {follows && field == paper.card, stored},
        // Cash of a bill that has become cheaper behind the save is what it costs now. What was added isn't paid yet.
        {follows, std::min(stored, shown)},
        // It was typed, or saved before the document was opened.
        {true, shown},
    });
}

// Second table for the keys: what the other payment keeps. The key's own one takes the rest of what is due, which is
// the total, less money on the account that pays for it. Below 0, that much comes back.
Amount keptOtherWay(const DocumentCall& call) {
    RestOfTotal& rest = call.state.rest;
    const PaidAhead ahead = paidAhead(call);
    const Amount fromAccount = ahead.amount, due = headerAmount(call, rest.totalField) - fromAccount,
                 thisWay = rest.before->amounts[rest.field], otherWay = rest.before->amounts[rest.otherField];
    return amountBy({
        // Cash beyond the total was saved, and left on the account. Neither key changes that: 500 in cash for 300
        // stays.
        {fromAccount < Amount(), otherWay},
        // The bill got cheaper than what was paid: 500 by card, now it costs 300, "All cash" gives 200 back in cash.
        {rest.before->stored[rest.otherField] > due, otherWay},
        // Nothing is open, and all was paid the other way. That was wrong: 300 by card, "All cash" makes it 300 in
        // cash.
        // In the window in which a part was typed over one of an earlier day, that earlier part stays.
        {thisWay.isZero() && otherWay >= due && ahead.paid.isZero(), rest.earlierParts[rest.otherField]},
        // The key pays the rest: 100 by card of 300, "All cash" adds 200 in cash.
        {true, otherWay},
    });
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
    // "All by card" is pressed in a walk-in customer's stored document. Its save had counted cash, which a table in a
    // restaurant hasn't paid yet, and now it comes to more than that cash. "Did you get that in cash?" comes once,
    // however often the keys are pressed. With No all is paid by card.
    {&Paper::walkInsCash, Front::No, &Paper::wasPaid, &Paper::wasNotPaid},
    // A document was saved with something open, and less of that is open today, since money or goods came. "Was it paid
    // with the document all the same?" With No the key pays what is open today.
    {&Paper::settledSince, Front::No, &Paper::paysAll, &Paper::paysWhatIsOpen},
};

constexpr Question whenPartIsTyped[] = {
    // On a later day than the last save, an amount is typed over a stored payment, and isn't more than is open. "Did it
    // come besides?" With Yes both are added up, and with No the new one replaces the stored one. What a key has
    // written
    // for the other payment counts as open, and takes what is left after the answer.
    {&Paper::typedOverPart, Front::Yes, &Paper::addsToStored, &Paper::replacesStored},
    // The same for the card amount, if both were typed.
    {&Paper::typedOverPart, Front::Yes, &Paper::addsToStored, &Paper::replacesStored},
};

constexpr Question beforeSave[] = {
    // A walk-in customer's stored document gets another party, and has cash. "Was it really paid?" With No it is open.
    {&Paper::getsName, Front::No, &Paper::staysPaid, &Paper::staysOpen},
    // Cash and card amount pay the total, by key or typed, though the party has money on the account that may be meant
    // for the document. "Was only the rest paid now?" Yes lowers the key's payment first, or else the cash, and then
    // the
    // other one, but neither below 0. A return that was stored as paid has left the till: nothing is asked, also when
    // it
    // gets another party.
    {&Paper::paysAllThoughAhead, Front::Yes, &Paper::paysOnlyRest, &Paper::paysAll},
    // A walk-in customer's cash is typed, and less than is due. "The rest counts as cash, too. Go on?" No stops the
    // save.
    {&Paper::walkInPaysLess, Front::No, &Paper::restIsCash, &Paper::stopsSave},
    // Cash and card amount had paid the stored document exactly, and now it costs less. The cash is as it was: "Did the
    // difference come back?" With No it stays on the account. Too much by card stays there without a question.
    {&Paper::correctedBelowPaid, Front::Yes, &Paper::followsTotal, &Paper::staysOnAccount},
    // The card terminal took the whole total, and cash is typed besides. "Did it come back?" What settles older debts
    // isn't asked about.
    {&Paper::paidAtTerminal, Front::Yes, &Paper::comesBack, &Paper::staysOnAccount},
    // Cash is typed that is more than a customer owes for this document and besides. "Did the difference come back?"
    // Suppliers may be paid ahead, and a debt in a currency grows with its rate: nothing is asked.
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

// Whether the payments still are as the last key left them, with nothing open. Once the total of a saved document
// changes, its stored payments are what was paid before.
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
