// The keys "All cash" and "All by card".
#include "actions/Command.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/payments/MoneyBefore.h"
#include "forms/document/commands/payments/OpenToday.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

void hold(const DocumentCall& call, const QString& field) {
    auto& held = call.state.untilSaved;
    if (std::ranges::find(held, field, &std::pair<QString, QString>::first) == held.end())
        held.emplace_back(field, call.header(field));
}

// Empties the card amount if the terminal has taken it and more is due by now, since only an empty amount is filled in.
// What a walk-in customer had left open after his card payment, he has paid in cash.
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

// The part of an amount that was really paid: typed by the user, or stored. An amount that a key has filled in counts
// only up to the stored one. Cash of a walk-in customer who paid nothing by card doesn't count, as at a restaurant's
// table: he hasn't paid it yet. But if he brings one more item to the scanner, he has paid for the others.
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
    return isProposed ? std::min(before, now) : now;
}

// Whether the other way, cash or card, has paid the document in full, so that the customer has changed his mind. If the
// document was stored as paid both ways, its total may only have come down to that amount.
bool isPaidOtherWay(const DocumentCall& call, const Amount& byOther, const Amount& ownStored) {
    const RestOfTotal& rest = call.state.rest;
    const MoneyBefore before = answeredMoney(call);
    const Amount open = paidIn(call, rest.total) - before.amount - byOther;
    if (!before.paid.isZero() || open > Amount()) return false;
    return byOther > rest.otherStored || (open.isZero() && ownStored.isZero());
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
        // If the card terminal took the whole total, it must have given the money back, and the user is asked about
        // that.
        const Amount taken = other == call.state.card.field ? call.state.card.sum() : Amount();
        call.run("Math", "Master." + other, taken < paidIn(call, rest.total) ? u'[' + taken.text() + u']' : "[0]");
        mayLowerCard(call);
    } else {
        call.run("Math", "Master." + other, u'[' + byOther.text() + u']');
    }
    takeRest(call);
}

// Lets the amount of the last key follow the total, until another amount is typed over it.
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
