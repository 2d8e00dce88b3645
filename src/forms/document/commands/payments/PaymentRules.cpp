// How invoices and returns are paid: what the keys "All cash" (F4) and "All by card" (F5) write, what the user is
// asked, and what the books hold then. In purchases F5 pays by bank, and in returns both keys pay out.
//
// The party's account gets what cash and card amount leave of the total: all of it, if no key is pressed and nothing is
// typed. Below 0, the party has money there. A payment counts on the document's day, also if it is entered later: a
// notice says so then.
//
// The walk-in customer is the account that the settings name for sales without a name. Nothing ever stands on it: at
// each save, what he doesn't pay by card counts as cash. He is never asked about change.
//
// A key pays what is open, and a part that was paid before stays as it was. The key's payment follows the total from
// then on, also behind a save, until the user types another amount over it or opens the document again. Other payments
// stay when the total changes: the account gets the difference.
//
// A typed amount stands as it is. The other payment stays, too, if it was typed or saved before; one that a key has
// written takes the rest. If each of them pays the whole total, the other one becomes 0, since the way was wrong; but
// not what the card terminal took.
//
// In the touch window, each key that saves takes the money of a new sale. A stored one keeps its payments there.
//
// Money on the account may be meant for the document, and then the user is asked. A customer has paid ahead by a
// receipt or cheque, or left too much with an earlier invoice; or a supplier got some ahead, perhaps by a cheque that
// was passed on. What we owe a customer for his own goods counts if this sale costs more than they do. A return comes
// off the debt if the invoice of its goods is still open; if that was paid, the return is paid out, whatever the
// customer owes besides. What a supplier owes for goods that he bought never counts, nor do staff's wages, money in a
// currency, and what a customer got ahead who sells something to us.
//
// An answer about such money holds for its party while the document is on show. Whoever opens it again and adds to it
// may be asked again; who only makes it cheaper isn't, unless that money had paid for all of it. If the document
// becomes another party's, the money stays with the first one, and the key's payment takes what is open for the other.
//
// Other questions come first: whether the document is the next one (NextParty.cpp), and whether the same money was
// entered twice (commands/again). Who pays a stored document with a key and, without saving it, types the next party or
// scans goods is asked about that payment: Enter saves it with that document and begins the next one. After a "No" he
// is asked whether to discard it, with No in front. If it stays, a party that he typed in its field is taken as a
// correction of that document, too.
//
// What was paid by card stays so when the total comes down: a named customer has the difference on his account, and a
// walk-in customer's save is refused, since he needs a sales return. If the user lowers the card amount itself, by
// typing or by "All cash", he is asked whether the terminal gave the money back, with No in front (CardMoney.cpp).
//
// The terminal's key sends what is open; if that is nothing, it says so. A walk-in customer has paid in cash what the
// terminal left at its last payment; what has been added since is sent, though a save may have counted it as cash. What
// the terminal asks meanwhile stands in AtTerminal.cpp.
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
// The other key begins from what was paid before the first: a wrong key leaves no trace, also a saved one. The same key
// again changes nothing. Once the total of the saved document changes, the table is asked anew.
Amount paidBefore(const DocumentCall& call, const PaidPaper& paper, const QString& field) {
    const Amount shown = headerAmount(call, field), stored = storedAs(paper.books.stored, field);
    const bool isUnsure = field == paper.cash && paper.isCashUnsure(), follows = takesRest(call, field);
    return amountBy({
        // A walk-in customer's save has counted cash that nobody may have paid yet: a table pays at the end. He has
        // paid if goods were scanned, or the card terminal was used. Below 0, it was given back.
        {isUnsure, std::min(shown, Amount())},
        // The card was charged at the save. 500 by "All by card", and then it costs 300: 500 were paid.
        {follows && field == paper.card, stored},
        // Cash is only what is handed over. 500 by "All cash", and then it costs 300: 300 were paid. If it costs 700,
        // it is 500.
        {follows, std::min(stored, shown)},
        // It was typed, or saved before the document was opened.
        {true, shown},
    });
}

// Second table for the keys: what the other payment keeps. The key's own one takes the rest of what is due: of the
// total, less money on the account that pays for it. Below 0, that much comes back.
Amount keptOtherWay(const DocumentCall& call) {
    RestOfTotal& rest = call.state.rest;
    const PaidAhead ahead = paidAhead(call);
    // Where a save has counted cash beside the card, not all was paid by card, though the cash may be unpaid yet.
    const Amount fromAccount = ahead.amount, due = headerAmount(call, rest.totalField) - fromAccount,
                 thisWay = rest.before->amounts[rest.field] + rest.before->unsure,
                 otherWay = rest.before->amounts[rest.otherField];
    return amountBy({
        // Cash was saved beyond the total: 500 for 300. The 200 stay on the account, whichever key is pressed: it takes
        // or gives back only what has changed since. If the total grows, the 200 pay first, unless they settled an
        // older debt.
        {fromAccount < Amount(), otherWay},
        // By the first table, more was paid the other way than is due now: 500 by card, and it costs 300. "All cash"
        // gives 200 back in cash.
        {rest.before->stored[rest.otherField] > due, otherWay},
        // Nothing is open, and all was paid the other way, which was wrong: 300 by card. "All cash" makes it 300 in
        // cash and 0 by card. An earlier day's part stays as long as the window shows the document in which the next
        // part was typed over it.
        {thisWay.isZero() && otherWay >= due && ahead.paid.isZero(), rest.earlierParts[rest.otherField]},
        // The key pays the rest: 100 by card, and it costs 300. "All cash" adds 200 in cash.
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
    // "All by card" in a walk-in customer's stored document, whose save has counted cash that nobody may have paid yet.
    // The total is more than that cash, since goods were added or a part was paid by card. "Did you get that in cash?"
    // comes once, however often the keys are pressed. With No all is paid by card.
    {&Paper::walkInsCash, Front::No, &Paper::wasPaid, &Paper::wasNotPaid},
    // A document was saved with a part unpaid, and less of that is open today, since money or goods came. "Was it paid
    // with the document all the same?" With No the key pays what is open today. Nothing is asked if the user has begun
    // the next document over it.
    {&Paper::settledSince, Front::No, &Paper::paysAll, &Paper::paysWhatIsOpen},
};

constexpr Question whenPartIsTyped[] = {
    // An amount is typed over a stored payment of the same way, on a later day than the last save, and isn't more than
    // is open. "Did it come besides?" With Yes both are added up; with No the new one replaces the stored one, as it
    // does unasked on the same day. What a key has written the other way counts as open, and takes what is left after
    // the answer.
    {&Paper::typedOverPart, Front::Yes, &Paper::addsToStored, &Paper::replacesStored},
    // The same for the card amount, if both were typed.
    {&Paper::typedOverPart, Front::Yes, &Paper::addsToStored, &Paper::replacesStored},
};

constexpr Question beforeSave[] = {
    // A walk-in customer's stored document gets another party, and has cash. "Was it really paid?" With No it is open.
    {&Paper::getsName, Front::No, &Paper::staysPaid, &Paper::staysOpen},
    // A card amount is typed that is more than a customer owes for this document and besides. "Does the difference stay
    // on the account?" No stops the save: the amount may be the next customer's code. With Yes the account keeps what
    // he had there, too. Purchases and documents in a currency aren't asked about, as below.
    {&Paper::cardBeyondDebts, Front::No, &Paper::paysAll, &Paper::stopsSave},
    // Cash and card amount pay the whole total, by key or typed, though money on the account may be meant for it. "Was
    // only the rest paid now?" Yes lowers the key's payment, or else the cash, and then the other one, but neither
    // below 0. Whoever types less than the total isn't asked. Nor is anybody about a return that was saved as paid,
    // also when it gets another party: that money is out.
    {&Paper::paysAllThoughAhead, Front::Yes, &Paper::paysOnlyRest, &Paper::paysAll},
    // A walk-in customer's cash is typed, and less than is due. "The rest counts as cash, too. Go on?" No stops the
    // save.
    {&Paper::walkInPaysLess, Front::No, &Paper::restIsCash, &Paper::stopsSave},
    // The stored document was paid exactly, by cash or with cash besides a card or money on the account, and now it
    // costs less. The cash is still the stored one, and no key was pressed. "Did the difference come back?" With Yes
    // the cash follows the total from then on, down to 0 and up to what had been paid. With No the difference stays on
    // the account. It goes there without a question if a part was still open, if more had been paid than the total, or
    // if all was paid by card.
    {&Paper::correctedBelowPaid, Front::Yes, &Paper::followsTotal, &Paper::staysOnAccount},
    // The card terminal took the whole total, and cash is typed besides, which settles no older debt. "Did the cash
    // come back?"
    {&Paper::paidAtTerminal, Front::Yes, &Paper::comesBack, &Paper::staysOnAccount},
    // Cash is typed that is more than a customer owes for this document and besides, less his money on the account; in
    // a return, more than we owe him. "Did the difference come back?" With No it stays on the account. Nothing is asked
    // in purchases, since whoever sells to us may be paid ahead, and about a debt in a currency, which grows with its
    // rate.
    {&Paper::moreThanHeOwes, Front::No, &Paper::comesBack, &Paper::staysOnAccount},
};

void ask(PaidPaper& paper, std::span<const Question> questions) {
    for (const Question& question : questions) {
        const PaymentQuestion asked = (paper.*question.asks)();
        if (asked.text.isEmpty()) continue;
        const bool isYes = question.front == Front::Yes ? confirmUsual(asked.text) : confirm(asked.text);
        const auto answer = isYes ? question.yes : question.no;
        (paper.*answer)(asked);
        if (answer == &Paper::stopsSave) return;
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
    // The key's payment has followed the total already.
    const bool isAgain = rest.before && takesRest(call, field) && headerAmount(call, other) == rest.before->otherThen;
    if (!isAsKeyLeftIt(call, paper)) rest.before = readPaidBefore(call, paper);
    rest.field = field;
    rest.otherField = other;
    rest.totalField = call.p3.section(u'.', -1);
    rest.counted.reset();
    rest.wasPressed = true;
    paper.noteKnownAhead();
    if (!isAgain) {
        ask(paper, whenKeyIsPressed);
        call.run("Math", "Master." + other, u'[' + keptOtherWay(call).text() + u']');
    }
    rest.before->otherThen = headerAmount(call, other);
    if (other == call.state.card.field) mayLowerCard(call);
    takeRest(call);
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
    if (rest.before) PaidPaper(call, invoiceMoney::inCash).noteKnownAhead();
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
