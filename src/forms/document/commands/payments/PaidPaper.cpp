#include "forms/document/commands/payments/PaidPaper.h"

#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase cameBesides{u"«%1» پیش‌تر %2 بود.\rآیا اکنون %3 دیگر هم پرداخت شد؟",
                             u"\"%1\" was %2 before.\rWere %3 paid now, besides that?",
                             u"كان «%1» %2 من قبل.\rهل دفع الآن %3 فوق ذلك؟"};

constexpr Phrase wasItPaid{
    u"این برگه به نام مشتری متفرقه بود و اکنون به نام «%1» است.\r«%2» %3: آیا واقعاً پرداخت شده است؟\rبا «خیر» این مبلغ "
    u"در حساب او باز می‌ماند.",
    u"This document was the walk-in customer's and is now that of \"%1\".\r\"%2\" %3: was it really paid?\rWith No the "
    u"amount stays open on the account.",
    u"كان هذا المستند للعميل النقدي وأصبح باسم «%1».\r«%2» %3: هل دفع فعلا؟\rمع «لا» يبقى المبلغ مفتوحا في حسابه."},
    mustPayAll{
        u"«%1» %2 است. در حساب مشتری متفرقه چیزی باز نمی‌ماند: با ذخیره، %3 نقد به حساب می‌آید.\rادامه می‌دهید؟ با «خیر» مبلغ را "
        u"اصلاح می‌کنید یا مشتری را نام می‌برید.",
        u"\"%1\" is %2. Nothing stays open on the walk-in customer's account: saved so, %3 counts as cash.\rGo on? "
        u"With No you correct the amounts, or name the customer.",
        u"«%1» هو %2. لا يبقى شيء مفتوحا في حساب العميل النقدي: مع الحفظ يحسب %3 نقدا.\rهل تتابع؟ مع «لا» تصحح المبالغ أو "
        u"تسمي العميل."},
    wasChange{
        u"«%1» %2 است، %3 بیش از آنچه باید باشد.\rآیا %3 پس داده شد؟\rبا «خیر» این مبلغ در حساب «%4» می‌ماند.",
        u"\"%1\" is %2, which is %3 more than is due.\rDid %3 come back as change?\rWith No it stays in the account "
        u"of \"%4\".",
        u"«%1» هو %2، أي أكثر من المستحق بمبلغ %3.\rهل أعيد %3؟\rمع «لا» يبقى المبلغ في حساب «%4»."},
    wasPaidAhead{
        u"«%1» %2 است، %3 بیش از آنچه باید باشد.\rآیا %3 در حساب «%4» می‌ماند؟\rبا «خیر» مبلغ را اصلاح می‌کنید.",
        u"\"%1\" is %2, which is %3 more than is due.\rDoes %3 stay in the account of \"%4\"?\rWith No you correct the "
        u"amount.",
        u"«%1» هو %2، أي أكثر من المستحق بمبلغ %3.\rهل يبقى %3 في حساب «%4»؟\rمع «لا» تصحح المبلغ."};

constexpr Phrase wasOnlyRestPaid{u"آیا اکنون فقط %1 پرداخت شد؟", u"Were only %1 paid now?", u"هل دفع الآن %1 فقط؟"};

QString shown(const Amount& amount) {
    return FormatThousands(amount.text());
}

// Whether the document was last saved before today, by the computer's clock or by the working date. Its own date proves
// nothing: yesterday's notebook is typed today, and put right at once.
bool isFromEarlierDay(const TZyQuery& stored) {
    const QString today = std::max(DateToCalendarText(dayOnWall()), session().WorkingDate);
    return std::ranges::max(
               {stored.text(u"UserDate").trimmed(), stored.text(u"DateEdit").trimmed(), workingDateOf(stored)}) < today;
}

}  // namespace

bool PaidPaper::isCashAsStored() const {
    return isSameParty(m_call, books.stored) && now(cash) == stored(cash);
}

void PaidPaper::notesAhead(const Amount& amount, const Amount& paid) {
    m_call.state.rest.ahead = PaidAhead{m_call.header(u"SubjectCode"), amount, paid};
}

Amount PaidPaper::ahead() const {
    return isAheadKnown() ? paidAhead(m_call).amount : books.ahead().amount;
}

PaymentQuestion PaidPaper::typedOverStored(const QString& payment) const {
    const Amount typed = now(payment), before = stored(payment);
    if (!m_call.state.typed.has(payment) || std::min(typed, before) <= Amount() || !isFromEarlierDay(books.stored))
        return {};
    const QString& other = otherWay(payment);
    const Amount typedBesides = takesRest(m_call, other) ? Amount() : std::max(now(other) - stored(other), Amount());
    if (typed + typedBesides > books.openToday() + totalOf(m_call) - totalOf(books.stored)) return {};
    return {cameBesides.text().arg(m_call.titleOf(payment), shown(before), shown(typed)), typed, payment, true};
}

// The part counts as the key's: one that is pressed behind it begins from what was paid before.
void PaidPaper::addsToStored(const PaymentQuestion& asked) {
    const QString &payment = asked.payment, &other = otherWay(payment);
    m_call.setHeader(payment, (stored(payment) + asked.amount).text());
    m_call.state.rest.before = PaidBeforeKey{{{payment, stored(payment)}, {other, stored(other)}}};
}

// A walk-in customer's cash proves nothing, since his documents always count as paid at once.
PaymentQuestion PaidPaper::getsName() const {
    const bool wasWalkIns = m_call.header(u"SubjectCode") != m_walkIn && !books.stored.atEnd() &&
                            books.stored.text(u"SubjectCode").trimmed() == m_walkIn;
    if (!wasWalkIns || now(cash).isZero()) return {};
    return {wasItPaid.text().arg(m_call.header(u"SubjectName"), m_call.titleOf(cash), shown(now(cash)))};
}

void PaidPaper::staysOpen(const PaymentQuestion&) {
    m_call.setHeader(cash, "0");
}

PaymentQuestion PaidPaper::paysAllThoughAhead() const {
    const Amount total = totalOf(m_call), paid = now(cash) + now(card), before = books.paidBefore();
    if (paid < total || paid <= before || isAheadKnown()) return {};
    // What came on an earlier day stays what came, also if its invoice gets its true customer now.
    if (paid <= paidAsStored(m_call, books.stored) && isFromEarlierDay(books.stored)) return {};
    const PaperInBooks::Ahead& ahead = books.ahead();
    if (ahead.amount.isZero()) return {};
    const Amount due = PaidAhead{{}, ahead.amount, before}.due(total), rest = due - before;
    const QString asks = rest > Amount() ? wasOnlyRestPaid.text().arg(shown(rest)) : ahead.asks->text();
    return {ahead.says->text().arg(m_call.header(u"SubjectName"), shown(ahead.amount)) + u' ' + asks, due, {}, true};
}

// Lowers cash or card amount to what is still due, so that the card terminal isn't asked for money that was paid
// before. The amount that follows the total is lowered first, or the card amount that came on top of a stored part in
// cash, or else the cash.
void PaidPaper::paysOnlyRest(const PaymentQuestion& asked) {
    notesAhead(books.ahead().amount, books.paidBefore());
    const bool isCardOnTop = isCashAsStored() && totalOf(m_call) > books.paidBefore();
    const QString &first = m_call.state.rest.field == card || isCardOnTop ? card : cash, &second = otherWay(first);
    const Amount due = asked.amount, kept = std::min(now(second), due);
    m_call.setHeader(second, kept.text());
    m_call.setHeader(first, (due - kept).text());
}

void PaidPaper::paysAll(const PaymentQuestion&) {
    notesAhead({});
}

// The form's script fills in the rest.
PaymentQuestion PaidPaper::walkInPaysLess() const {
    const Amount due = totalOf(m_call) - now(card);
    if (!isWalkIn(m_call) || isCashAsStored() || now(cash).isZero() || now(cash) >= due) return {};
    return {mustPayAll.text().arg(m_call.titleOf(cash), shown(now(cash)), shown(due)), {}, cash};
}

void PaidPaper::stopsSave(const PaymentQuestion& asked) {
    m_call.window.focusField(asked.payment);
    m_call.stop();
}

bool PaidPaper::isAskedAboutMore() const {
    return !isWalkIn(m_call) && !isPurchase(m_call) && m_call.header(u"ExchangeName").isEmpty();
}

bool PaidPaper::isOnlyCorrected() const {
    return isCashAsStored() && now(card) <= stored(card);
}

// Clerks may type what they were handed, and not what stays in the till: that may settle older debts, too. Stored cash
// was meant for this document. If that only costs less now, the difference stays on the account unasked where a part
// was open, or too much was paid on purpose. Stored cash comes back if all was paid by card after all. A part in
// cash, typed for a party whose money pays for all of this, hasn't come back, or nobody would have typed it.
Amount PaidPaper::cashTooMuch() const {
    const Amount left = totalOf(m_call) - now(card);
    const auto beyond = [&](const Amount& fromAccount) { return now(cash) - std::max(left - fromAccount, Amount()); };
    if (isWalkIn(m_call) || now(cash) <= Amount()) return {};
    if (isOnlyCorrected()) {
        const Amount fromAccount = books.unpaid(), change = beyond(fromAccount);
        return change > Amount() && fromAccount >= Amount() && fromAccount <= ahead() ? change : Amount();
    }
    if (now(cash) == left) return {};
    if (isCashAsStored() && now(card) == totalOf(m_call)) return beyond(paidAhead(m_call).amount);
    if (!isAskedAboutMore()) return {};
    const Amount fromAccount = ahead() - books.debts();
    return now(cash) < left && fromAccount >= left ? Amount() : beyond(fromAccount);
}

PaymentQuestion PaidPaper::cashBeyondDue() const {
    const Amount change = cashTooMuch();
    if (change <= Amount()) return {};
    const bool isCounted = !isCashAsStored() && m_call.state.card.sum() < totalOf(m_call);
    return {wasChange.text().arg(m_call.titleOf(cash), shown(now(cash)), shown(change), m_call.header(u"SubjectName")),
            change, cash, !isCounted};
}

// Behind a correction the cash follows the total from now on, up to what had been paid: it may have been a slip.
void PaidPaper::comesBack(const PaymentQuestion& asked) {
    const Amount paid = now(cash);
    if (isOnlyCorrected()) {
        m_call.state.rest = {.field = cash, .otherField = card, .totalField = invoiceMoney::total, .counted = paid};
        notesAhead(books.unpaid());
    }
    m_call.setHeader(cash, (paid - asked.amount).text());
}

PaymentQuestion PaidPaper::cardBeyondDebts() const {
    const bool isTyped = m_call.state.typed.has(card) && now(card) > stored(card);
    if (!isAskedAboutMore() || !isTyped) return {};
    const Amount left = totalOf(m_call) - std::min(now(cash), Amount()),  // cash that was given back is due again
        beyond = now(card) - left - books.debts();
    if (beyond <= Amount()) return {};
    return {
        wasPaidAhead.text().arg(m_call.titleOf(card), shown(now(card)), shown(beyond), m_call.header(u"SubjectName")),
        beyond, card};
}

bool PaidPaper::isCashUnsure() const {
    return isCashAsStored() && isWalkIn(m_call) && !m_call.state.hasScans && m_call.state.card.payments.empty();
}

void PaidPaper::noteKnownAhead() {
    const Amount left = books.unpaid(), grown = totalOf(m_call) - totalOf(books.stored);
    if (paidAhead(m_call).amount < Amount()) m_call.state.rest.ahead.reset();  // a higher total uses it up
    if (books.paidBefore().isZero() || !isSameParty(m_call, books.stored)) return;
    if (left < Amount()) {
        // Too much cash was left on purpose. Too much by card comes back, unless the party got it since, and owes it.
        const Amount beyond = -left, leftInCash = std::min(stored(cash), beyond) - std::max(grown, Amount()),
                     stays = std::max(leftInCash, std::min(books.owedBesides(), beyond));
        if (stays > Amount()) notesAhead(-stays, books.paidBefore());
    } else if (grown < Amount() && books.openToday().isZero() && !books.since().came) {
        notesAhead(left);
    }
}
