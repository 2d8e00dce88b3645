// The keys "All cash" and "All by card".
#include "actions/Command.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/payments/MoneyBefore.h"
#include "forms/document/commands/payments/OpenToday.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

void hold(const DocumentCall& call, const QString& field) {
    auto& held = call.state.untilSaved;
    if (std::ranges::find(held, field, &std::pair<QString, QString>::first) == held.end())
        held.emplace_back(field, call.header(field));
}

// Empties a card amount that the terminal has taken, if more is due by now: the form's script fills in only an empty
// amount. What a walk-in customer's last card payment left open stays cash.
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

// How much of a payment was really made, and isn't only an amount that the program proposes. A walk-in customer's cash
// is stored as paid, but at a restaurant's table nobody has paid before the end. Scans show that he stood at a till.
Amount factOf(const DocumentCall& call, const TZyQuery& stored, const QString& field) {
    const RestOfTotal& rest = call.state.rest;
    const Amount now = paidIn(call, field);
    const bool isProposed = rest.amount == field && now == rest.left;
    if (stored.atEnd()) return isProposed ? Amount() : now;
    const Amount before = amountOrZero(stored.text(field));
    const QString& card = call.state.card.field;
    if (!call.state.hasScans && field != card && now == before &&
        isWalkIn(call, stored.text(u"SubjectCode").trimmed()) && amountOrZero(stored.text(card)).isZero())
        return {};
    if (!isProposed) return now;
    // If the total has come down, only the lower amount counts as paid by a walk-in customer, who is still at the till,
    // and by somebody who was to pay in cash alone: cash doesn't come back by card.
    const bool mayPayOtherWay = isWalkIn(call) || (field != card && amountOrZero(stored.text(card)).isZero());
    return mayPayOtherWay ? std::min(before, now) : before;
}

// Cash that was paid with the document, but not for it. No key turns it into card money.
Amount cashElsewhere(const DocumentCall& call) {
    return std::max(-answeredMoney(call).amount, Amount());
}

// Whether the key means "all of it this way instead", because the other payment covers all that is due. A stored
// payment may cover that only because the total has come down: then the customer hasn't changed his mind.
bool isPaidOtherWay(const DocumentCall& call, const Amount& byOther, const Amount& ownStored) {
    const RestOfTotal& rest = call.state.rest;
    const MoneyBefore before = answeredMoney(call);
    const Amount elsewhere = rest.amount == call.state.card.field ? Amount() : cashElsewhere(call);
    const Amount open = paidIn(call, rest.total) - before.amount - elsewhere - byOther;
    if (!before.paid.isZero() || open > Amount()) return false;
    return byOther > rest.otherStored || (open.isZero() && ownStored == elsewhere);
}

// Tells the cashier that "All by card" has replaced the cash of a walk-in customer whose total has grown. A
// restaurant's table pays all of it now. But somebody who comes back to the till for more has paid the first part.
void tellCashTaken(const DocumentCall& call, const TZyQuery& stored) {
    static constexpr Phrase allByCard{
        u"اکنون همه با کارت است. اگر %1 پیش‌تر نقد پرداخت شده بود، آن را در «%2» بنویسید.",
        u"All of it is by card now. If %1 had been paid in cash before, type it into \"%2\".",
        u"الكل بالبطاقة الآن. إن كان %1 قد دفع نقدا من قبل فاكتبه في «%2»."};
    const QString cash = QStringLiteral("C2");
    const Amount before = storedAs(stored, cash);
    const bool hasGrown = storedAs(stored, "C1") < paidIn(call, "C1");
    if (isWalkIn(call) && hasGrown && before > Amount() && paidIn(call, cash).isZero())
        ShowAlert(allByCard.text().arg(FormatThousands(before.text()), call.titleOf(cash)));
}

void payRest(DocumentCall& call) {
    const QString amount = call.p1.section(u'.', -1), other = call.p2.section(u'.', -1);
    const TZyQuery stored = storedHeader(call);
    const Amount own = factOf(call, stored, amount), byOther = factOf(call, stored, other);
    RestOfTotal& rest = call.state.rest;
    rest = {.amount = amount,
            .other = other,
            .total = call.p3.section(u'.', -1),
            .otherStored = storedAs(stored, other),
            .before = rest.before,
            .wasPressed = true};
    askAboutMoneySince(call, own + byOther);
    if (isPaidOtherWay(call, byOther, storedAs(stored, amount))) {
        // "All cash" after a card payment of the whole total means that the terminal gave the money back:
        // mayLowerCard() asks the user about that.
        const Amount taken = call.state.card.sum(), back = taken < paidIn(call, rest.total) ? Amount() : taken,
                     stays = other == call.state.card.field ? taken - back : cashElsewhere(call);
        call.run("Math", "Master." + other, u'[' + stays.text() + u']');
        mayLowerCard(call);
    } else {
        call.run("Math", "Master." + other, u'[' + byOther.text() + u']');
    }
    takeRest(call);
    tellCashTaken(call, stored);
}

// Lets the payment of "All cash" or "All by card" follow the total, until the user types another amount over it.
void followTotal(DocumentCall& call) {
    mayLowerCard(call);
    RestOfTotal& rest = call.state.rest;
    if (rest.amount.isEmpty()) return;
    paidIn(call, rest.amount) == rest.left ? takeRest(call) : rest.amount.clear();
}

}  // namespace

extern const Commands documentRestCommands = {
    {"UntilSaved", In::Documents, "header fields",
     "What the script writes into them from here on goes back, unless it saves the document. A card amount that the "
     "terminal took is emptied first when more is due",
     holdUntilSaved},
    {"PayRest", In::Documents, "amount; other amount; total",
     "The amount takes what is open of the total today, or all where nothing is, and FollowTotal keeps it so", payRest},
    {"FollowTotal", In::Documents, "",
     "The amount of PayRest follows the total, until another is typed or another document comes", followTotal},
};
