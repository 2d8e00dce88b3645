// Questions about money before a document is saved: whether it was paid, or came back as change.
#include "actions/Command.h"
#include "catalog/DocumentKinds.h"
#include "forms/document/commands/payments/MoneyBefore.h"
#include "forms/document/commands/payments/OpenToday.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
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
        u"«%1» هو %2، أي أكثر من المستحق بمبلغ %3.\rهل أعيد %3؟\rمع «لا» يبقى المبلغ في حساب «%4»."};

QString changeQuestion(const DocumentCall& call, const QString& field, const Amount& paid, const Amount& change) {
    const auto shown = [](const Amount& amount) { return FormatThousands(amount.text()); };
    return wasChange.text().arg(call.titleOf(field), shown(paid), shown(change), call.header(u"SubjectName"));
}

// Nothing may stay open on a walk-in customer's account. So if he has paid less than all, asks whether the rest counts
// as cash. After a "No" the user corrects the document.
void askForTheRest(DocumentCall& call, const QString& field, const Amount& paid, const Amount& due) {
    const QString question =
        mustPayAll.text().arg(call.titleOf(field), FormatThousands(paid.text()), FormatThousands(due.text()));
    if (confirm(question)) return;
    call.window.focusField(field);
    call.stop();
}

// Asks whether cash beyond all that the payer owes came back as change: clerks may type what they were handed, and not
// what stays in the till. Suppliers are often paid ahead, and a debt in currency grows with its rate, so there is no
// question about these.
void askAboutChange(const DocumentCall& call, const QString& field, const Amount& paid, const Amount& due) {
    if (isPurchase(call) || !call.header(u"ExchangeName").isEmpty()) return;
    // what the payer owes besides this document; for a sale return, the payer is the shop
    const Amount owed = isSale(call.form) ? owedBesides(call) : -owedBesides(call);
    const Amount change = paid - due - std::max(owed, Amount());
    if (change > Amount() && confirm(changeQuestion(call, field, paid, change)))
        call.setHeader(field, (paid - change).text());
}

// A document was paid in full, and a correction leaves less of it due in cash: asks whether the difference was given
// back. After a "Yes", the cash follows the total up to what had been paid: the correction may have been a slip.
void askAboutCorrected(const DocumentCall& call, const QString& field, const Amount& paid, const Amount& due,
                       const Amount& ahead) {
    if (!confirmUsual(changeQuestion(call, field, paid, paid - due))) return;
    call.setHeader(field, due.text());
    call.state.typed.forget(field);
    call.state.rest = {.field = field,
                       .otherField = call.state.card.field,
                       .totalField = invoiceMoney::total,
                       .counted = paid,
                       .fromAccount = MoneyBefore{call.header(u"SubjectCode"), ahead}};
}

// Cash below the amount due from a walk-in customer, or beyond all that another one owes, may lead to a question. If
// cash and party are the stored ones, only an excess made by a correction does.
void askAboutTypedCash(DocumentCall& call, const QString& field, const Amount& paid) {
    const QString& card = call.state.card.field;
    if (paid + headerAmount(call, card) == totalOf(call)) return;
    const TZyQuery stored = storedHeader(call);
    const Amount totalThen = totalOf(stored), cardThen = storedAs(stored, card);
    const bool isAsStored = !stored.atEnd() && paid == storedAs(stored, field),
               isHis = isAsStored && isSameParty(call, stored);
    Amount ahead = moneyBefore(call).amount;
    if (isHis) ahead = std::min(ahead, std::max(totalThen - cardThen - paid, Amount()));
    const Amount due = std::max(totalOf(call) - headerAmount(call, card) - ahead, Amount());
    const bool walksIn = isWalkIn(call);
    if (walksIn ? paid >= due : paid <= due) return;
    if (isAsStored) {
        const Amount dueThen = totalThen - cardThen - ahead;
        if (!walksIn && paid == dueThen) return askAboutCorrected(call, field, paid, due, ahead);
        if (isHis && (walksIn || paid > dueThen)) return;
    }
    walksIn ? askForTheRest(call, field, paid, due) : askAboutChange(call, field, paid, due);
}

// Whether the stored document was a walk-in customer's and is now somebody else's. Its cash proves nothing then, since
// a walk-in customer's documents always count as paid at once.
bool wasWalkIns(const DocumentCall& call, const QString& walkIn) {
    if (call.header(u"SubjectCode") == walkIn) return false;
    const TZyQuery stored = storedHeader(call);
    return !stored.atEnd() && stored.text(u"SubjectCode").trimmed() == walkIn;
}

// Adds what was typed over a stored payment to that one, unless the user says that it corrects it. Either way the
// amount is settled then: he isn't asked again when the save is refused.
void askAboutLaterParts(DocumentCall& call) {
    for (const QString& field : {invoiceMoney::inCash, call.state.card.field}) {
        const Amount part = laterPart(call, field);
        if (part.isZero()) continue;
        const Amount before = storedAs(storedHeader(call), field);
        const auto shown = [](const Amount& amount) { return FormatThousands(amount.text()); };
        const bool isBesides = confirmUsual(cameBesides.text().arg(call.titleOf(field), shown(before), shown(part)));
        call.state.typed.answered << field.toLower();
        if (isBesides)
            call.setHeader(field, (before + part).text());
        else if (field == call.state.card.field)
            mayLowerCard(call);
    }
}

void askWhetherPaid(DocumentCall& call) {
    askAboutLaterParts(call);
    const QString field = call.p1.section(u'.', -1),
                  asked = call.header(u"FactorId") + u' ' + call.header(u"SubjectCode");
    if (call.state.paidByWalkIn == asked) return;
    if (const Amount paid = headerAmount(call, field);
        !paid.isZero() && wasWalkIns(call, call.value(call.p2).trimmed())) {
        const QString question =
            wasItPaid.text().arg(call.header(u"SubjectName"), call.titleOf(field), FormatThousands(paid.text()));
        if (!confirm(question)) return call.setValue(call.p1, "0");
        call.state.paidByWalkIn = asked;
        return askAboutMoneyBefore(call, field);
    }
    askAboutMoneyBefore(call, field);
    if (const Amount paid = headerAmount(call, field); !paid.isZero()) askAboutTypedCash(call, field, paid);
}

}  // namespace

extern const Commands documentPaidQuestionCommands = {
    {"AskWhetherPaid", In::Documents, "amount; account of walk-in customers",
     "When their stored document is another customer's now, asks whether the amount was paid; else it becomes 0. Asks "
     "about one that was typed since the save when they pay less than all, or another customer more than he owes, "
     "whether it came besides what was stored on an earlier day, about what a correction leaves too much, and whether "
     "all was paid now by somebody who had paid ahead",
     askWhetherPaid},
};
