// The keys "All cash" and "All by card".
#include "actions/Command.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/payments/MoneyBefore.h"
#include "forms/document/commands/payments/OpenToday.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QMap>

// Total and payments of a stored document, by header field. No party: the document was new.
struct StoredMoney {
    QString party = {};
    QMap<QString, Amount> amounts = {};
    Amount in(const QString& field) const { return amounts.value(field); }
    Amount total() const { return in(invoiceMoney::total); }
};

struct BeforeKey {
    QString party;
    RestOfTotal rest;
    QString amount, other;                 // values of the two payments before the key
    bool wasTyped = false;                 // `amount` was the user's
    Amount otherThen;                      // value that the key gave to the other payment
    std::optional<bool> wasCashPaid = {};  // the cashier's answer; nothing: not asked yet
    StoredMoney beforeGrowth = {};         // what was stored before the document has grown
};

namespace {

void hold(const DocumentCall& call, const QString& field) {
    auto& held = call.state.untilSaved;
    if (std::ranges::find(held, field, &std::pair<QString, QString>::first) == held.end())
        held.emplace_back(field, call.header(field));
}

// Empties a card amount that the terminal has taken, if another amount is open now than right after that payment: the
// form's script fills in only an empty amount. What a walk-in customer's last card payment left open stays cash.
void emptyWhatWasTaken(const DocumentCall& call) {
    const CardMoney& card = call.state.card;
    const Amount left = leftToPay(call), inCash = isWalkIn(call) ? card.left.value_or(Amount()) : Amount();
    if (card.payments.empty() || headerAmount(call, card.field) != card.sum() || left <= inCash || card.left == left)
        return;
    call.setHeader(card.field, {});
    if (!isWalkIn(call)) return;
    hold(call, invoiceMoney::inCash);
    call.setHeader(invoiceMoney::inCash, inCash.text());
}

void holdUntilSaved(DocumentCall& call) {
    for (const QString& field : itemsOf(call.p1, u",")) {
        hold(call, field);
        if (field == call.state.card.field) emptyWhatWasTaken(call);
    }
}

// How much of a payment was really made, and isn't only an amount that the program proposes. A walk-in customer's cash
// is stored as paid, but at a restaurant's table nobody has paid before the end. Scans show that he stood at a till.
Amount factOf(const DocumentCall& call, const StoredMoney& stored, const QString& field) {
    const RestOfTotal& rest = call.state.rest;
    const Amount now = headerAmount(call, field);
    const bool isProposed = rest.field == field && !call.state.typed.has(field);
    if (stored.party.isEmpty()) return isProposed ? Amount() : now;
    const Amount before = stored.in(field);
    const QString& card = call.state.card.field;
    if (!call.state.hasScans && field != card && now == before && isWalkIn(call, stored.party) &&
        stored.in(card).isZero())
        return {};
    if (!isProposed) return now;
    // If the total came down, a walk-in customer's stored payment counts as lowered by as much, and so does cash
    // without a card amount. Any other stored payment counts in full, so that the difference can be given back the
    // other way.
    const bool mayPayOtherWay = isWalkIn(call) || (field != card && stored.in(card).isZero());
    return mayPayOtherWay ? std::min(before, now) : before;
}

// Cash that was paid with the document, but not for it. No key turns it into card money.
Amount cashElsewhere(const DocumentCall& call) {
    return std::max(-answeredMoney(call).amount, Amount());
}

// Whether the key means "all of it this way instead", because the other payment covers all that is due. A stored
// payment may cover that only because the total has come down since its save: then the customer hasn't changed his
// mind.
bool isPaidOtherWay(const DocumentCall& call, const StoredMoney& stored, const Amount& byOther) {
    const RestOfTotal& rest = call.state.rest;
    const MoneyBefore before = answeredMoney(call);
    const Amount elsewhere = rest.field == call.state.card.field ? Amount() : cashElsewhere(call);
    const Amount open = headerAmount(call, rest.totalField) - before.amount - elsewhere - byOther;
    if (!before.paid.isZero() || open > Amount()) return false;
    const bool cameDown = !open.isZero() && headerAmount(call, rest.totalField) < stored.total();
    return byOther > rest.otherStored || (stored.in(rest.field) == elsewhere && !cameDown);
}

// Whether a key was pressed since the document was read, and both payments still are as the key left them, for the same
// party.
bool isAsKeyLeftIt(const DocumentCall& call) {
    const RestOfTotal& key = call.state.rest;
    return key.wasPressed && key.beforeKey && !key.field.isEmpty() && !call.state.typed.has(key.field) &&
           headerAmount(call, key.otherField) == key.beforeKey->otherThen &&
           call.header(u"SubjectCode") == key.beforeKey->party;
}

// Brings back the payments that the former key has changed. So a user who first pressed the wrong key gets the same as
// with the right one alone.
void bringBack(DocumentCall& call, const BeforeKey& before) {
    const RestOfTotal former = call.state.rest;
    call.setHeader(former.field, before.amount);
    call.setHeader(former.otherField, before.other);
    if (before.wasTyped) call.state.typed.fields << former.field.toLower();
    RestOfTotal& rest = call.state.rest = before.rest;
    rest.fromAccount = former.fromAccount;
    if (!rest.field.isEmpty()) takeRest(call);
}

// Undoes the former key, if isAsKeyLeftIt() is true, and returns the payments from which this key begins.
BeforeKey paymentsBefore(DocumentCall& call, const QString& amount, const QString& other) {
    std::optional<bool> wasCashPaid;
    if (isAsKeyLeftIt(call)) {
        wasCashPaid = call.state.rest.beforeKey->wasCashPaid;
        bringBack(call, *call.state.rest.beforeKey);
    }
    return {call.header(u"SubjectCode"),
            call.state.rest,
            call.header(amount),
            call.header(other),
            call.state.typed.has(amount),
            {},
            wasCashPaid};
}

// Whether the cashier confirms that a walk-in customer's stored cash was really paid. The question comes only when the
// document has grown and is paid by card now: a restaurant's table pays all of it by card, but somebody who comes back
// to the till for more has paid the first part.
bool wasCashPaid(const DocumentCall& call, const StoredMoney& stored, const QString& cash,
                 std::optional<bool>& answer) {
    static constexpr Phrase wasItPaid{
        u"این برگه با %1 نقد ذخیره شده بود. آیا آن را نقد گرفته‌اید؟\rبا «خیر» اکنون همه با کارت پرداخت می‌شود.",
        u"This document was saved with %1 in cash. Did you get that in cash?\rWith No all of it is paid by card now.",
        u"حفظ هذا المستند وفيه %1 نقدا. هل قبضتم ذلك نقدا؟\rمع «لا» يدفع الكل الآن بالبطاقة."};
    const Amount before = stored.in(cash);
    const bool hasGrown = stored.total() < totalOf(call);
    if (!isWalkIn(call) || !hasGrown || before <= Amount() || headerAmount(call, cash) != before) return false;
    if (!answer) answer = confirm(wasItPaid.text().arg(FormatThousands(before.text())));
    return *answer;
}

StoredMoney storedMoney(const DocumentCall& call, const QStringList& fields) {
    const TZyQuery header = storedHeader(call);
    StoredMoney stored;
    if (header.atEnd()) return stored;
    stored.party = header.text(u"SubjectCode").trimmed();
    for (const QString& field : fields) stored.amounts[field] = storedAs(header, field);
    return stored;
}

// Total and payments as stored before the document last grew. Empty: not known, since "All cash" or "All by card" was
// pressed before the document's first save.
StoredMoney beforeGrowth(const DocumentCall& call, const StoredMoney& stored) {
    const auto& former = call.state.rest.beforeKey;
    const bool grows = stored.total() < totalOf(call);
    return former && (former->beforeGrowth.party.isEmpty() || !grows) ? former->beforeGrowth : stored;
}

// Whether the document has grown and was saved with the other key, and nothing has changed since. Then this key
// corrects that one, and not what had been paid before. False also if the card terminal has taken a payment.
bool correctsSavedKey(const DocumentCall& call, const StoredMoney& stored, const StoredMoney& before,
                      const QString& other) {
    const RestOfTotal& rest = call.state.rest;
    return before.party == stored.party && stored.party == call.header(u"SubjectCode") &&
           before.total() < stored.total() && stored.total() == totalOf(call) && rest.field == other &&
           !call.state.typed.has(other) && call.state.card.payments.empty();
}

void payRest(DocumentCall& call) {
    const QString amount = call.p1.section(u'.', -1), other = call.p2.section(u'.', -1);
    if (isAsKeyLeftIt(call) && call.state.rest.field == amount) return takeRest(call);  // same key again
    BeforeKey before = paymentsBefore(call, amount, other);
    StoredMoney stored = storedMoney(call, {invoiceMoney::total, amount, other, call.state.card.field});
    before.beforeGrowth = beforeGrowth(call, stored);
    if (correctsSavedKey(call, stored, before.beforeGrowth, other)) {
        stored = before.beforeGrowth;
        for (const QString& field : {amount, other}) call.setHeader(field, stored.in(field).text());
        call.state.rest.field.clear();
    }
    const Amount own = factOf(call, stored, amount);
    Amount byOther = factOf(call, stored, other);
    if (amount == call.state.card.field && byOther.isZero() && wasCashPaid(call, stored, other, before.wasCashPaid))
        byOther = stored.in(other);
    RestOfTotal& rest = call.state.rest;
    rest = {.field = amount,
            .otherField = other,
            .totalField = call.p3.section(u'.', -1),
            .otherStored = stored.in(other),
            .fromAccount = rest.fromAccount,
            .wasPressed = true};
    askAboutMoneySince(call, own + byOther);
    if (isPaidOtherWay(call, stored, byOther)) {
        // If the terminal took the whole total, "All cash" means that it gave the money back: mayLowerCard() asks the
        // user about that.
        const Amount taken = call.state.card.sum(),
                     back = taken < headerAmount(call, rest.totalField) ? Amount() : taken,
                     stays = other == call.state.card.field ? taken - back : cashElsewhere(call);
        call.run("Math", "Master." + other, u'[' + stays.text() + u']');
        mayLowerCard(call);
    } else {
        call.run("Math", "Master." + other, u'[' + byOther.text() + u']');
    }
    takeRest(call);
    before.otherThen = headerAmount(call, other);
    rest.beforeKey = std::make_shared<const BeforeKey>(std::move(before));
}

// Lets the payment of "All cash" or "All by card" follow the total, until the user types another amount over it.
void followTotal(DocumentCall& call) {
    const CardMoney& card = call.state.card;
    if (headerAmount(call, card.field) < card.sum() && laterPart(call, card.field).isZero()) mayLowerCard(call);
    RestOfTotal& rest = call.state.rest;
    if (rest.field.isEmpty()) return;
    call.state.typed.has(rest.field) ? rest.field.clear() : takeRest(call);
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
