// How invoices and returns are paid: what the keys "All cash" and "All by card" write, and what the user is asked.
//
// What cash and card amount leave of the total stands on the party's account. A walk-in customer has none: at the save,
// what he doesn't pay by card counts as cash.
//
// Either key writes the other payment as the first table says, and its own as the rest of the total. The rest follows
// the total until an amount is typed over it. Below 0, it is money that comes back that way. The next key begins from
// what was paid before the first one, also behind a save, as long as the total is the same: a wrong key leaves no
// trace.
#include "actions/Command.h"
#include "forms/document/commands/payments/PaidPaper.h"
#include "forms/document/commands/payments/RestOfTotal.h"
#include "session/Services.h"

#include <span>

namespace {

// A row of the first table: a situation, and what the payment that isn't the key's keeps in it.
struct Kept {
    bool holds;
    Amount amount;
};

// Amount of the first row that holds. The last one always does.
Amount keptBy(std::initializer_list<Kept> rows) {
    return std::ranges::find(rows, true, &Kept::holds)->amount;
}

// Table for the keys.
Amount keptOtherWay(const DocumentCall& call, const PaidPaper& paper) {
    const RestOfTotal& rest = call.state.rest;
    const PaidAhead ahead = paidAhead(call);
    const Amount total = headerAmount(call, rest.totalField), due = total - std::max(ahead.amount, Amount());
    QMap<QString, Amount> paid = rest.before->amounts;
    const Amount forOldDebts = std::clamp(-ahead.amount, Amount(), std::max(paid[paper.cash], Amount()));
    paid[paper.cash] -= forOldDebts;
    const Amount thisWay = paid[rest.field], otherWay = paid[rest.otherField], taken = call.state.card.sum();
    const bool isCardKey = rest.field == paper.card, cameDown = total < rest.before->total;
    const Amount kept =
        keptBy({{cameDown && thisWay + otherWay > due, otherWay},  // what is too much comes back the key's way
                {!ahead.paid.isZero() || !thisWay.isZero() || otherWay < due, otherWay},  // the key pays the rest
                {isCardKey || taken >= total, {}},  // all is paid the key's way instead
                {true, taken}});                    // so it is, but for what the card terminal took
    return isCardKey ? kept + forOldDebts : kept;
}

enum class Front { No, Yes };

// A row of the other tables. The question is asked if `asks` gives it a text.
struct Question {
    const QString PaidPaper::*payment;
    PaymentQuestion (PaidPaper::*asks)(const QString& field) const;
    Front front;  // the button that Enter presses
    void (PaidPaper::*yes)(const QString& field, const Amount& amount);
    void (PaidPaper::*no)(const QString& field, const Amount& amount);
};

using Paper = PaidPaper;

constexpr Question whenKeyIsPressed[] = {
    {&Paper::cash, &Paper::walkInsCash, Front::No, &Paper::wasCash, &Paper::wasNoCash},
    {&Paper::cash, &Paper::settledSince, Front::No, &Paper::paysAll, &Paper::paysWhatIsOpen},
};

constexpr Question beforeSave[] = {
    {&Paper::cash, &Paper::typedOverPart, Front::Yes, &Paper::addsToStored, &Paper::replacesStored},
    {&Paper::card, &Paper::typedOverPart, Front::Yes, &Paper::addsToStored, &Paper::replacesStored},
    {&Paper::cash, &Paper::paidWithoutName, Front::No, &Paper::staysPaid, &Paper::staysOpen},
    {&Paper::cash, &Paper::paidAllThoughAhead, Front::Yes, &Paper::paysOnlyRest, &Paper::paysAll},
    {&Paper::cash, &Paper::walkInPaysLess, Front::No, &Paper::countsAsCash, &Paper::stopsSave},
    {&Paper::cash, &Paper::correctedBelowPaid, Front::Yes, &Paper::followsTotal, &Paper::staysOnAccount},
    {&Paper::cash, &Paper::moreThanHeOwes, Front::No, &Paper::comesBack, &Paper::staysOnAccount},
};

void ask(PaidPaper& paper, std::span<const Question> questions) {
    for (const Question& question : questions) {
        const QString& field = paper.*question.payment;
        const auto [text, amount] = (paper.*question.asks)(field);
        if (text.isEmpty()) continue;
        const bool isYes = question.front == Front::Yes ? confirmUsual(text) : confirm(text);
        (paper.*(isYes ? question.yes : question.no))(field, amount);
    }
}

// Whether the payments still are as the last key left them, with nothing open. Once the total of a saved document
// changes, its stored payments are what was paid before.
bool isAsKeyLeftIt(const DocumentCall& call, const PaidPaper& paper) {
    const RestOfTotal& rest = call.state.rest;
    const Amount total = totalOf(call), paid = headerAmount(call, paper.cash) + headerAmount(call, paper.card);
    return rest.before && !rest.field.isEmpty() && rest.before->party == call.header(u"SubjectCode") &&
           paid == paidAhead(call).due(total) && headerAmount(call, rest.otherField) == rest.before->otherThen &&
           (rest.wasPressed || total == totalOf(paper.books.stored));
}

void payRest(DocumentCall& call) {
    const QString field = call.p1.section(u'.', -1), other = call.p2.section(u'.', -1);
    PaidPaper paper(call, field == call.state.card.field ? other : field);
    RestOfTotal& rest = call.state.rest;
    const PaidBeforeKey before = isAsKeyLeftIt(call, paper) ? *rest.before : paper.paidBeforeKey({field, other});
    rest = {.field = field,
            .otherField = other,
            .totalField = call.p3.section(u'.', -1),
            .otherStored = before.total.isZero() || call.state.typed.has(other) ? Amount() : before.amounts[other],
            .ahead = rest.ahead,
            .wasPressed = true,
            .before = before};
    paper.noteKnownAhead();
    ask(paper, whenKeyIsPressed);
    call.run("Math", "Master." + other, u'[' + keptOtherWay(call, paper).text() + u']');
    if (other == call.state.card.field) mayLowerCard(call);
    takeRest(call);
    rest.before->otherThen = headerAmount(call, other);
}

// Lets the payment of "All cash" or "All by card" follow the total, until the user types another amount over it.
void followTotal(DocumentCall& call) {
    const CardMoney& card = call.state.card;
    if (headerAmount(call, card.field) < card.sum() &&
        PaidPaper(call, invoiceMoney::inCash).typedOverPart(card.field).text.isEmpty())
        mayLowerCard(call);
    RestOfTotal& rest = call.state.rest;
    if (rest.field.isEmpty()) return;
    call.state.typed.has(rest.field) ? rest.field.clear() : takeRest(call);
}

void askWhetherPaid(DocumentCall& call) {
    PaidPaper paper(call, call.p1.section(u'.', -1), call.value(call.p2).trimmed());
    ask(paper, beforeSave);
}

}  // namespace

extern const Commands documentRestCommands = {
    {"PayRest", In::Documents, "amount; other amount; total",
     "The amount takes what is open of the total today, or all where nothing is, and FollowTotal keeps it so", payRest},
    {"FollowTotal", In::Documents, "",
     "The amount of PayRest follows the total, until another is typed or another document comes", followTotal},
};

extern const Commands documentPaidQuestionCommands = {
    {"AskWhetherPaid", In::Documents, "amount; account of walk-in customers",
     "When their stored document is another customer's now, asks whether the amount was paid; else it becomes 0. Asks "
     "about one that was typed since the save when they pay less than all, or another customer more than he owes, "
     "whether it came besides what was stored on an earlier day, about what a correction leaves too much, and whether "
     "all was paid now by somebody who had paid ahead",
     askWhetherPaid},
};
