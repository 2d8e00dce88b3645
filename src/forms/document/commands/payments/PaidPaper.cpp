#include "forms/document/commands/payments/PaidPaper.h"

#include "forms/document/NextParty.h"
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
        u"\"%1\" is %2, which is %3 more than is due.\rWas %3 given back as change?\rWith No it stays in the account "
        u"of \"%4\".",
        u"«%1» هو %2، أي أكثر من المستحق بمبلغ %3.\rهل أعيد %3؟\rمع «لا» يبقى المبلغ في حساب «%4»."};

constexpr Phrase wasOnlyRestPaid{u"آیا اکنون فقط %1 پرداخت شد؟", u"Were only %1 paid now?", u"هل دفع الآن %1 فقط؟"},
    didThatPayAll{u"آیا همه این برگه با آن پرداخت شد؟", u"Did that pay for all of this?",
                  u"هل دفع بذلك هذا المستند كله؟"},
    comesAllOff{u"آیا همه این برگه از آن کم می‌شود؟", u"Does all of this come off that?",
                u"هل يخصم هذا المستند كله من ذلك؟"};

constexpr Phrase wasCashPaid{
    u"این برگه با %1 نقد ذخیره شده بود. آیا آن را نقد گرفته‌اید؟\rبا «خیر» اکنون همه با کارت پرداخت می‌شود.",
    u"This document was saved with %1 in cash. Did you get that in cash?\rWith No all of it is paid by card now.",
    u"حفظ هذا المستند وفيه %1 نقدا. هل قبضتم ذلك نقدا؟\rمع «لا» يدفع الكل الآن بالبطاقة."},
    wasPaidSince{
        u"هنگام ذخیره این برگه %1 از آن باز بود و امروز %2 باز است: از آن پس پرداخت شده یا کالا برگشته است.\rآیا باز هم %1 همراه "
        u"خود برگه پرداخت شده است؟",
        u"When this document was saved, %1 of it was open. Today it is %2: money or goods came since.\rWas %1 paid with the "
        u"document all the same?",
        u"عند حفظ هذا المستند كان %1 منه مفتوحا، واليوم %2: وصل مال أو بضاعة منذ ذلك الحين.\rهل دفع %1 مع المستند رغم ذلك؟"},
    countsNow{u"با «خیر» اکنون %1 پرداخت می‌شود.", u"With No %1 counts as paid now.",
              u"مع «لا» يحسب %1 مدفوعا الآن."},
    nothingCounts{u"با «خیر» اکنون چیزی پرداخت نمی‌شود.",
                  u"With No nothing counts as paid now.", u"مع «لا» لا يحسب شيء مدفوعا الآن."};

QString shown(const Amount& amount) {
    return FormatThousands(amount.text());
}

// Whether the document was last saved before today, by the computer's clock or by the working date. Its own date proves
// nothing: yesterday's notebook is typed today, and put right at once.
bool isFromEarlierDay(const TZyQuery& stored) {
    const QString today = std::max(DateToCalendarText(dayOnWall()), session().WorkingDate),
                  workingDate = stored.hasField(u"WorkingDate") ? stored.text(u"WorkingDate").trimmed() : QString();
    return std::ranges::max({stored.text(u"UserDate").trimmed(), stored.text(u"DateEdit").trimmed(), workingDate}) <
           today;
}

}  // namespace

bool PaidPaper::isAsStored(const QString& field) const {
    return isSameParty(m_call, books.stored) && now(field) == stored(field);
}

QString PaidPaper::idAndParty() const {
    return m_call.header(u"FactorId") + u' ' + m_call.header(u"SubjectCode");
}

PaidAhead PaidPaper::proposedAhead() const {
    return {m_call.header(u"SubjectCode"), books.ahead().amount, books.paidBefore()};
}

// Money from the account that pays for the document. While party and payment are the stored ones, that is no more than
// the stored document left unpaid.
Amount PaidPaper::aheadOf(const QString& field) const {
    const Amount ahead = isAheadKnown() ? paidAhead(m_call).amount : books.ahead().amount;
    return isAsStored(field) ? std::min(ahead, std::max(books.unpaid(), Amount())) : ahead;
}

// Cash beyond what is due; below 0: it is less. 0 also while no cash is entered.
Amount PaidPaper::tooMuch(const QString& field) const {
    const Amount paid = now(field), due = totalOf(m_call) - now(card);
    return paid.isZero() || paid == due ? Amount() : paid - std::max(due - aheadOf(field), Amount());
}

QString PaidPaper::changeText(const QString& field, const Amount& change) const {
    return wasChange.text().arg(m_call.titleOf(field), shown(now(field)), shown(change), m_call.header(u"SubjectName"));
}

PaymentQuestion PaidPaper::typedOverPart(const QString& field) const {
    const Amount typed = now(field), before = stored(field);
    const Entered& entered = m_call.state.typed;
    const bool isAnswered = !entered.has(field) || entered.answered.contains(field.toLower());
    if (isAnswered || typed <= Amount() || before <= Amount() || isWalkIn(m_call) || !isFromEarlierDay(books.stored))
        return {};
    const QString& other = field == card ? cash : card;
    const Amount paidOtherWay = takesRest(m_call, other) ? Amount() : std::max(now(other) - stored(other), Amount()),
                 open = books.openToday() + totalOf(m_call) - totalOf(books.stored) - paidOtherWay;
    if (typed > open) return {};
    return {cameBesides.text().arg(m_call.titleOf(field), shown(before), shown(typed)), typed};
}

void PaidPaper::addsToStored(const QString& field, const Amount& typed) {
    m_call.state.typed.answered << field.toLower();
    m_call.setHeader(field, (stored(field) + typed).text());
    m_call.state.rest.earlierParts[field] = stored(field);
    if (takesRest(m_call, field == card ? cash : card)) takeRest(m_call);
}

void PaidPaper::replacesStored(const QString& field, const Amount&) {
    m_call.state.typed.answered << field.toLower();
    if (field == card) mayLowerCard(m_call);
}

// A walk-in customer's cash proves nothing, since his documents always count as paid at once.
PaymentQuestion PaidPaper::getsName(const QString& field) const {
    const QString party = m_call.header(u"SubjectCode");
    const bool wasWalkIns =
        party != m_walkIn && !books.stored.atEnd() && books.stored.text(u"SubjectCode").trimmed() == m_walkIn;
    if (!wasWalkIns || now(field).isZero() || m_call.state.paidByWalkIn == idAndParty()) return {};
    return {wasItPaid.text().arg(m_call.header(u"SubjectName"), m_call.titleOf(field), shown(now(field))), now(field)};
}

void PaidPaper::staysPaid(const QString&, const Amount&) {
    m_call.state.paidByWalkIn = idAndParty();
}

void PaidPaper::staysOpen(const QString& field, const Amount&) {
    m_call.setHeader(field, "0");
}

PaymentQuestion PaidPaper::paysAllThoughAhead(const QString& field) const {
    const Amount total = totalOf(m_call), paid = now(field) + now(card);
    if (total <= Amount() || paid < total || isAheadKnown()) return {};
    const PaidAhead ahead = proposedAhead();
    const Amount due = std::max(ahead.due(total), m_call.state.card.sum()), rest = due - ahead.paid;
    if (ahead.amount.isZero() || due >= paid || paid <= ahead.paid) return {};
    const QString asks = rest > Amount()    ? wasOnlyRestPaid.text().arg(shown(rest))
                         : isReturn(m_call) ? comesAllOff.text()
                                            : didThatPayAll.text();
    return {books.ahead().says->text().arg(m_call.header(u"SubjectName"), shown(ahead.amount)) + u' ' + asks, due};
}

// Lowers cash or card amount to what is still due, so that the card terminal isn't asked for money that was paid
// before. The amount that follows the total, or else the cash, is lowered first.
void PaidPaper::paysOnlyRest(const QString& field, const Amount& due) {
    PaidAhead ahead = proposedAhead();
    if (ahead.amount <= totalOf(m_call) - ahead.paid) ahead.paid = {};  // both together don't exceed the total
    RestOfTotal& rest = m_call.state.rest;
    rest.ahead = ahead;
    const QString &first = rest.field == card || now(field).isZero() ? card : field,
                  &second = first == card ? field : card;
    const Amount kept = std::min(now(second), due);
    m_call.setHeader(second, kept.text());
    m_call.setHeader(first, (due - kept).text());
}

void PaidPaper::paysAll(const QString&, const Amount&) {
    m_call.state.rest.ahead = PaidAhead{m_call.header(u"SubjectCode"), {}, books.paidBefore()};
}

PaymentQuestion PaidPaper::walkInPaysLess(const QString& field) const {
    if (!isWalkIn(m_call) || isAsStored(field)) return {};
    const Amount paid = now(field), due = paid - tooMuch(field);
    if (due <= paid) return {};
    return {mustPayAll.text().arg(m_call.titleOf(field), shown(paid), shown(due)), due};
}

void PaidPaper::restIsCash(const QString&, const Amount&) {}  // the form's script fills it in

void PaidPaper::stopsSave(const QString& field, const Amount&) {
    m_call.window.focusField(field);
    m_call.stop();
}

PaymentQuestion PaidPaper::correctedBelowPaid(const QString& field) const {
    if (isWalkIn(m_call) || !isAsStored(field)) return {};
    const Amount change = tooMuch(field);
    if (change <= Amount() || books.unpaid() != aheadOf(field)) return {};
    return {changeText(field, change), change};
}

// The cash follows the total from now on, up to what had been paid: the correction may have been a slip.
void PaidPaper::followsTotal(const QString& field, const Amount& change) {
    const Amount paid = now(field), ahead = aheadOf(field);
    m_call.setHeader(field, (paid - change).text());
    m_call.state.typed.forget(field);
    m_call.state.rest = {.field = field,
                         .otherField = card,
                         .totalField = invoiceMoney::total,
                         .counted = paid,
                         .ahead = PaidAhead{m_call.header(u"SubjectCode"), ahead}};
}

// Clerks may type what they were handed, and not what stays in the till.
PaymentQuestion PaidPaper::beyondDebts(const QString& field) const {
    if (isWalkIn(m_call) || isPurchase(m_call) || !m_call.header(u"ExchangeName").isEmpty()) return {};
    const Amount beyond = tooMuch(field);
    const bool wasTooMuch = isAsStored(field) && books.unpaid() <= aheadOf(field);
    if (beyond <= Amount() || wasTooMuch) return {};
    const Amount change = beyond - std::max(books.owedBesides(), Amount());
    return change > Amount() ? PaymentQuestion{changeText(field, change), change} : PaymentQuestion();
}

bool PaidPaper::isAllAtTerminal() const {
    const Amount total = totalOf(m_call);
    return total > Amount() && m_call.state.card.sum() >= total;
}

PaymentQuestion PaidPaper::paidAtTerminal(const QString& field) const {
    return isAllAtTerminal() ? beyondDebts(field) : PaymentQuestion();
}

PaymentQuestion PaidPaper::moreThanHeOwes(const QString& field) const {
    return isAllAtTerminal() ? PaymentQuestion() : beyondDebts(field);
}

void PaidPaper::comesBack(const QString& field, const Amount& change) {
    m_call.setHeader(field, (now(field) - change).text());
}

void PaidPaper::staysOnAccount(const QString&, const Amount&) {}

bool PaidPaper::isUnsure(const QString& field) const {
    return field == cash && isAsStored(cash) && isWalkIn(m_call) && !m_call.state.hasScans &&
           m_call.state.card.payments.empty();
}

PaymentQuestion PaidPaper::walkInsCash(const QString&) const {
    const RestOfTotal& rest = m_call.state.rest;
    const Amount& paid = rest.before->unsure;  // all that the document came to then
    const bool paysMore = totalOf(m_call) > paid && rest.field == card;
    return paysMore && paid > Amount() ? PaymentQuestion{wasCashPaid.text().arg(shown(paid)), paid} : PaymentQuestion();
}

void PaidPaper::wasPaid(const QString& field, const Amount& paid) {
    PaidBeforeKey& before = *m_call.state.rest.before;
    before.amounts[field] = before.stored[field] = paid;
    before.unsure = {};
}

void PaidPaper::wasNotPaid(const QString&, const Amount&) {
    m_call.state.rest.before->unsure = {};
}

void PaidPaper::noteKnownAhead() {
    const Amount left = books.unpaid(), paid = books.paidBefore();
    if (left.isZero() || paid.isZero() || !isSameParty(m_call, books.stored) || isAheadKnown()) return;
    PaidAhead known{m_call.header(u"SubjectCode")};
    if (left < Amount())
        known = {known.party, -std::clamp(books.owedBesides(), Amount(), -left), paid};
    else if (totalOf(m_call) < totalOf(books.stored) && books.openToday().isZero() && !books.since().came)
        known.amount = left;
    if (!known.amount.isZero()) m_call.state.rest.ahead = known;
}

PaymentQuestion PaidPaper::settledSince(const QString&) const {
    const Amount left = books.unpaid(), open = std::min(books.openToday(), left);
    if (!isSameParty(m_call, books.stored) || isAheadKnown() || open == left || !books.since().came ||
        meantByChanges(m_call) == Meant::NextPaper)
        return {};
    PaidAhead ahead = proposedAhead();
    ahead.amount = std::max(ahead.amount, left - open);
    const Amount now = ahead.due(totalOf(m_call)) - ahead.paid;
    return {wasPaidSince.text().arg(shown(left), shown(open)) + u'\r' +
                (now > Amount() ? countsNow.text().arg(shown(now)) : nothingCounts.text()),
            ahead.amount};
}

void PaidPaper::paysWhatIsOpen(const QString&, const Amount& settled) {
    m_call.state.rest.ahead = PaidAhead{m_call.header(u"SubjectCode"), settled, books.paidBefore()};
}
