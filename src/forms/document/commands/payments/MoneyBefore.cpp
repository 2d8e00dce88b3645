/*
 * Asks the user whether money already booked on the party's account pays for the document, and
 * keeps the answer in call.state.rest.fromAccount. askAboutMoneyBefore() also lowers the payments
 * through payOnly() on a Yes, while askAboutMoneySince() only records what it learns. Both leave
 * early once answeredMoney() names a party, so the same question doesn't come twice. The amounts
 * put to the user start from proposedMoney(), which asks nobody.
 */
#include "forms/document/commands/payments/MoneyBefore.h"

#include "forms/document/NextParty.h"
#include "forms/document/commands/payments/MoneyInBooks.h"
#include "forms/document/commands/payments/OpenToday.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase wasOnlyRestPaid{u"آیا اکنون فقط %1 پرداخت شد؟", u"Were only %1 paid now?", u"هل دفع الآن %1 فقط؟"},
    didThatPayAll{u"آیا همه این برگه با آن پرداخت شد؟", u"Did that pay for all of this?",
                  u"هل دفع بذلك هذا المستند كله؟"},
    comesAllOff{u"آیا همه این برگه از آن کم می‌شود؟", u"Does all of this come off that?",
                u"هل يخصم هذا المستند كله من ذلك؟"},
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

QString question(const DocumentCall& call, const MoneyProposal& proposal, const Amount& now) {
    const auto shown = [](const Amount& amount) { return FormatThousands(amount.text()); };
    // The two-argument arg() fills both places in one pass, so a percent sign in the party's name
    // isn't taken for a place to fill.
    const QString before = proposal.says->text().arg(call.header(u"SubjectName"), shown(proposal.money.amount)) + u' ';
    if (now > Amount()) return before + wasOnlyRestPaid.text().arg(shown(now));
    return before + (isReturn(call) ? comesAllOff : didThatPayAll);
}

// Lowers cash or card amount to what is still due, so that the card terminal isn't asked for money that was paid
// before. An amount that follows the total goes on doing so, and a typed one doesn't begin to.
void payOnly(DocumentCall& call, const QString& cash, const Amount& due) {
    RestOfTotal& rest = call.state.rest;
    // An empty rest.field means that no payment follows the total. takeRest() needs one, so the
    // roles are lent for this call and the field is cleared at the end. Cash takes the rest unless
    // it is zero; then the card does.
    const bool wasTyped = rest.field.isEmpty();
    if (wasTyped) {
        const QString& card = call.state.card.field;
        const bool byCard = headerAmount(call, cash).isZero();
        rest.field = byCard ? card : cash;
        rest.otherField = byCard ? cash : card;
        rest.totalField = invoiceMoney::total;
    }
    const Amount most = std::max(due, rest.otherStored);  // a stored payment isn't lowered
    if (headerAmount(call, rest.otherField) > most) call.setHeader(rest.otherField, most.text());
    takeRest(call);
    if (wasTyped) rest.field.clear();
}

}  // namespace

MoneyBefore moneyBefore(const DocumentCall& call) {
    // A No is an answer too, with a party and a zero amount, so the test is on the party and not
    // on the amount.
    const MoneyBefore answer = answeredMoney(call);
    return answer.party.isEmpty() ? proposedMoney(call).money : answer;
}

void askAboutMoneyBefore(DocumentCall& call, const QString& cash) {
    const Amount total = totalOf(call), now = headerAmount(call, cash) + headerAmount(call, call.state.card.field);
    if (total <= Amount() || now < total || !answeredMoney(call).party.isEmpty()) return;
    MoneyProposal proposal = proposedMoney(call);
    MoneyBefore& money = proposal.money;
    const Amount due = std::max(money.due(total), call.state.card.sum());
    if (money.amount.isZero() || due >= now || now <= money.paid) return;
    const bool isUsed = confirmUsual(question(call, proposal, due - money.paid));
    // A No keeps the party and drops the amount. After a Yes, with a total of 100 and 30 stored as
    // paid, money of 60 fits into the other 70 and clears money.paid; money of 80 doesn't, and the
    // 30 stays.
    if (!isUsed)
        money.amount = {};
    else if (money.amount <= total - money.paid)
        money.paid = {};  // the money replaces no stored payment: together they don't exceed the total
    call.state.rest.fromAccount = money;
    if (isUsed) payOnly(call, cash, due);
}

void askAboutMoneySince(DocumentCall& call, const Amount& paid) {
    const Amount total = totalOf(call);
    const TZyQuery stored = storedHeader(call);
    if (!isSameParty(call, stored) || !answeredMoney(call).party.isEmpty()) return;
    if (const MoneyBefore known = knownMoney(call, stored); !known.amount.isZero()) {
        call.state.rest.fromAccount = known;
        return;
    }
    if (paid >= total) return;
    const Amount left = totalOf(stored) - paidAsStored(call, stored);
    // If the books don't follow this paper, `left` itself comes back, and the next test ends
    // without a question.
    const Amount open = openToday(call, call.form.AType, stored.text(u"FactorNum"), left);
    if (open >= left || !sinceStored(call, stored).came) return;
    // Nothing of the stored document is open, and its changes probably make it the next one. "All cash" or "All by
    // card" pays that next document, so money since the save doesn't matter.
    if (isClosed(call) && meantByChanges(call) == Meant::NextPaper) return;
    MoneyBefore money = proposedMoney(call).money;
    // If 500 was left at the save and 200 is open today, at least 300 counts as come since, even
    // where the proposal is lower.
    money.amount = std::max(money.amount, left - open);
    const auto shown = [](const Amount& amount) { return FormatThousands(amount.text()); };
    const Amount now = money.due(total) - money.paid;
    const QString text = wasPaidSince.text().arg(shown(left), shown(open)) + u'\r' +
                         (now > Amount() ? countsNow.text().arg(shown(now)) : nothingCounts.text());
    // Yes means here that the rest was paid with the document, so the money on the account is
    // dropped; No keeps it. In askAboutMoneyBefore() it is the other way round.
    if (confirm(text)) money.amount = {};
    call.state.rest.fromAccount = money;
}
