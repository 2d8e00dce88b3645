// Commands for what is paid together with an invoice.
#include "actions/Command.h"
#include "actions/Script.h"
#include "actions/StatementsBehind.h"
#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/payments/TerminalPayment.h"
#include "actions/library/Library.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "comm/terminal/UnsavedPayments.h"
#include "forms/document/commands/LookUps.h"
#include "posting/settling/OpenPapers.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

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
    paidAlready{
        u"فروش به «%1» با ذخیره فاکتور پرداخت شده است. اگر این دریافت بابت چنین فروشی است، دو بار به حساب می‌آید: حذفش کنید، یا اگر "
        u"نقد نبود، در فاکتور مشتری را نام ببرید.",
        u"Sales to \"%1\" are paid when they are saved. If this receipt is for one of them, it counts twice: delete it, or "
        u"name the customer in the sale when that wasn't paid in cash.",
        u"المبيعات إلى «%1» مدفوعة عند حفظها. إذا كان هذا القبض عن إحداها فهو محسوب مرتين: احذفه، أو سم العميل في الفاتورة إن لم "
        u"تدفع نقدا."},
    wasItForThis{
        u"کارت‌خوان ساعت %2 مبلغ %1 را از «%3» برای فروشی گرفته که در دفاتر نیست.\rآیا برای همین فروش بود؟\rبا «خیر» مبلغ %4 "
        u"به کارت‌خوان فرستاده می‌شود.",
        u"At %2 the card terminal took %1 from \"%3\" for a sale that isn't in the books.\rWas it for this one?\rWith No "
        u"%4 is sent to the terminal.",
        u"أخذ جهاز البطاقات من «%3» المبلغ %1 في الساعة %2 عن بيع ليس في الدفاتر.\rهل كان عن هذا البيع؟\rمع «لا» يرسل المبلغ %4 "
        u"إلى الجهاز."},
    wasItPaidAtAll{
        u"ساعت %2 مبلغ %1 از «%3» به کارت‌خوان فرستاده شد و پاسخ روشنی نرسید.\rآیا پرداخت شده و برای همین فروش بود؟\rبا «خیر» "
        u"مبلغ %4 به کارت‌خوان فرستاده می‌شود.",
        u"At %2 %1 of \"%3\" was sent to the card terminal, which gave no clear answer.\rWas it paid, and for this "
        u"sale?\rWith No %4 is sent to the terminal.",
        u"أرسل المبلغ %1 من «%3» إلى جهاز البطاقات في الساعة %2 ولم يصل رد واضح.\rهل دفع، وعن هذا البيع؟\rمع «لا» يرسل المبلغ %4 "
        u"إلى الجهاز."},
    nothingDue{u"چیزی به کارت‌خوان فرستاده نشد: %1 با کارت پرداخت شده است.",
               u"Nothing was sent to the terminal: %1 is paid by card.", u"لم يرسل شيء إلى الجهاز: %1 مدفوع بالبطاقة."},
    wasPaidSince{
        u"هنگام ذخیره این برگه %1 از آن باز بود و امروز %2 باز است: از آن پس پرداخت شده یا کالا برگشته است.\rآیا باز هم %1 همراه خود "
        u"برگه پرداخت شده است؟",
        u"When this document was saved, %1 of it was open. Today it is %2: money or goods came since.\rWas %1 paid with the "
        u"document all the same?",
        u"عند حفظ هذا المستند كان %1 منه مفتوحا، واليوم %2: وصل مال أو بضاعة منذ ذلك الحين.\rهل دفع %1 مع المستند رغم ذلك؟"},
    notByCard{
        u"مبلغ %1 پرداخت با کارت به حساب نمی‌آید. اگر کارت‌خوان دیگری آن را گرفت، در «%2» وارد کنید.",
        u"%1 doesn't count as paid by card. If another terminal takes it, enter it in \"%2\".",
        u"لا يحسب المبلغ %1 مدفوعا بالبطاقة. إذا أخذه جهاز آخر فأدخله في «%2»."};

Amount paidIn(const DocumentCall& call, const QString& field) {
    return amountOrZero(call.header(field));
}

void hold(const DocumentCall& call, const QString& field) {
    auto& held = call.state.untilSaved;
    if (std::ranges::find(held, field, &std::pair<QString, QString>::first) == held.end())
        held.emplace_back(field, call.header(field));
}

bool isPurchase(const DocumentCall& call) {
    return isInvoice(call.form, purchaseKind) || isInvoice(call.form, purchaseReturnKind);
}

// Cash of the walk-in customer is only what he hasn't paid otherwise. Who buys from him may still owe it.
bool isWalkIn(const DocumentCall& call) {
    if (isPurchase(call)) return false;
    const QString party = call.header(u"SubjectCode");
    return party == optionText(u"CashCustomer").trimmed() || (!party.isEmpty() && party == call.header(u"F32"));
}

// As it stands in the books; without rows while it is new.
TZyQuery storedHeader(const DocumentCall& call) {
    TZyQuery stored = call.query();
    if (call.state.FactorMode == FmEditMode)
        stored.ExecSQL(sql("Select * From %c Where FactorId=%n", call.form.BaseTable, call.header(u"FactorId")));
    return stored;
}

Amount leftToPay(const DocumentCall& call) {
    return paidIn(call, "C1") - paidIn(call, call.state.card.field) - (isWalkIn(call) ? Amount() : paidIn(call, "C2"));
}

// Who wants to pay by card fills an empty amount with what is due. What the terminal took already is no reason to take
// nothing more, once the document was changed or opened again. What the walk-in customer left then he has paid in cash.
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

// Computed as scripts do it, so that it is rounded like the total.
void takeRest(const DocumentCall& call, const QString& formula) {
    RestOfTotal& rest = call.state.rest;
    call.run("Math", "Master." + rest.amount, formula);
    rest.paid = paidIn(call, rest.amount);
    rest.byOther = paidIn(call, rest.other);
}

void takeRestOrNothing(DocumentCall& call) {
    const RestOfTotal& rest = call.state.rest;
    const bool hasRest = paidIn(call, rest.other) <= paidIn(call, rest.total);
    takeRest(call, hasRest ? QStringLiteral("[Master.%1]-[Master.%2]").arg(rest.total, rest.other) : "[0]");
    const CardMoney& card = call.state.card;
    if (rest.amount == card.field && rest.paid < card.sum()) takeRest(call, u'[' + card.sum().text() + u']');
}

// Also of the total that is stored, when rows were corrected since.
bool isAll(const DocumentCall& call, const QString& amount, const QString& total) {
    const Amount paid = paidIn(call, amount);
    if (paid >= paidIn(call, total)) return true;
    const TZyQuery stored = storedHeader(call);
    return !paid.isZero() && !stored.atEnd() && paid == amountOrZero(stored.text(amount)) &&
           paid == amountOrZero(stored.text(total));
}

// What came in since the document was stored would be booked twice.
bool mayPayRest(const DocumentCall& call, const RestOfTotal& rest) {
    const TZyQuery stored = storedHeader(call);
    if (stored.atEnd() || paidIn(call, rest.amount) + paidIn(call, rest.other) >= paidIn(call, rest.total)) return true;
    const auto amountIn = [&](const QString& field) { return amountOrZero(stored.text(field)); };
    const Amount left = amountIn(rest.total) - amountIn(rest.amount) - amountIn(rest.other);
    const Amount open =
        OpenPapers(DmHesab().connection(), session().ActiveYear, {stored.text(u"SubjectCode").trimmed()})
            .find(stored.text(u"SubjectCode"), call.form.AType, stored.text(u"FactorNum"))
            .value_or(left);
    return open >= left || confirm(wasPaidSince.text().arg(FormatThousands(left.text()), FormatThousands(open.text())));
}

// Who has paid all of it the other way has changed his mind. What the card terminal took it must have given back.
void payRest(DocumentCall& call) {
    RestOfTotal& rest = call.state.rest;
    rest = {
        .amount = call.p1.section(u'.', -1), .other = call.p2.section(u'.', -1), .total = call.p3.section(u'.', -1)};
    if (!mayPayRest(call, rest)) {
        rest = {};
        return call.stop();
    }
    if (isAll(call, rest.other, rest.total)) {
        const Amount taken = rest.other == call.state.card.field ? call.state.card.sum() : Amount();
        const bool isPart = taken < paidIn(call, rest.total);
        call.run("Math", "Master." + rest.other, isPart ? u'[' + taken.text() + u']' : "[0]");
        mayLowerCard(call);
    }
    takeRestOrNothing(call);
}

void followTotal(DocumentCall& call) {
    mayLowerCard(call);
    RestOfTotal& rest = call.state.rest;
    if (rest.amount.isEmpty()) return;
    const Amount otherChange =
        paidIn(call, rest.other) - rest.byOther;  // a save cuts the fraction of a typed amount off
    if (paidIn(call, rest.amount) != rest.paid || otherChange >= Amount(1) || otherChange <= Amount(-1)) {
        rest = {};
        return;
    }
    takeRestOrNothing(call);
}

// But for what the document itself has booked.
Amount owedBesides(const DocumentCall& call) {
    const QString party = call.header(u"SubjectCode").trimmed(), lines = sql("SubjectCode=%s", party);
    if (isBalanceClosed(party)) return {};
    const qint64 own = CleanTextToInt64(call.header(u"RasidNum"));
    const auto balance = [](const QString& condition) {
        return balanceOfLines(QStringLiteral("Documents"), condition);
    };
    return balance(lines) - (own == 0 ? Amount() : balance(sql("%c And RasidNum=%n", lines, own)));
}

// Who types what he was handed, and not what stays in the till, has given change. What was too much when it was saved
// is meant so. Who had paid all of this document has paid no others with what a correction leaves: nobody counted that.
void askAboutTypedCash(DocumentCall& call, const QString& field, const Amount& paid) {
    const QString& card = call.state.card.field;
    const bool walksIn = isWalkIn(call);
    const Amount due = std::max(paidIn(call, "C1") - paidIn(call, card), Amount());
    if (walksIn ? paid >= due : paid <= due) return;
    const TZyQuery stored = storedHeader(call);
    const auto before = [&](const QString& amount) { return amountOrZero(stored.text(amount)); };
    const bool wasSaved = !stored.atEnd() && paid == before(field);
    const Amount dueThen = wasSaved ? before("C1") - before(card) : Amount();
    const bool paidAll = wasSaved && !walksIn && paid == dueThen;
    if (wasSaved && (walksIn || paid > dueThen) &&
        stored.text(u"SubjectCode").trimmed() == call.header(u"SubjectCode").trimmed())
        return;
    const auto shown = [](const Amount& amount) { return FormatThousands(amount.text()); };
    if (walksIn) {
        if (confirm(mustPayAll.text().arg(call.titleOf(field), shown(paid), shown(due)))) return;
        call.window.focusField(field);
        return call.stop();
    }
    // Suppliers are often paid ahead, and who owes in a currency pays more when its rate has risen.
    if (!paidAll && (isPurchase(call) || !call.header(u"ExchangeName").trimmed().isEmpty())) return;
    const Amount owed = paidAll ? Amount() : isSale(call.form) ? owedBesides(call) : -owedBesides(call);  // by who pays
    const Amount change = paid - due - std::max(owed, Amount());
    if (change <= Amount()) return;
    const QString question =
        wasChange.text().arg(call.titleOf(field), shown(paid), shown(change), call.header(u"SubjectName").trimmed());
    if (!(paidAll ? confirmUsual(question) : confirm(question))) return;
    call.setHeader(field, (paid - change).text());
    // The correction may be a slip, which he puts right in its turn.
    if (paidAll) call.state.rest = {field, card, "C1", paid - change, paidIn(call, card)};
}

// In passing: he may have paid ahead.
void tellPaidAlready(DocumentCall& call) {
    const bool isWalkInsReceipt = call.form.AType == receiptKind &&
                                  call.header(u"SubjectCode").trimmed() == optionText(u"CashCustomer").trimmed();
    if (isWalkInsReceipt && amountOf(call, call.p1) > owedBesides(call))
        ShowAlert(paidAlready.text().arg(call.header(u"SubjectName").trimmed()));
}

// Nothing that is stored tells: a walk-in customer always pays at once.
void askWhetherPaid(DocumentCall& call) {
    const QString field = call.p1.section(u'.', -1), walkIn = call.value(call.p2).trimmed(),
                  party = call.header(u"SubjectCode"), asked = call.header(u"FactorId") + u' ' + party;
    const Amount paid = paidIn(call, field);
    if (paid.isZero() || call.state.paidByWalkIn == asked) return;
    if (party == walkIn) return askAboutTypedCash(call, field, paid);
    if (const TZyQuery stored = storedHeader(call); stored.atEnd() || stored.text(u"SubjectCode").trimmed() != walkIn)
        return askAboutTypedCash(call, field, paid);
    if (confirm(wasItPaid.text().arg(call.header(u"SubjectName"), call.titleOf(field), FormatThousands(paid.text()))))
        call.state.paidByWalkIn = asked;
    else
        call.setValue(call.p1, "0");
}

// What the document has paid by card, and its other amounts follow it.
void bookTaken(DocumentCall& call, const Amount& asked, const Amount& taken) {
    const CardMoney& card = call.state.card;
    if (asked == taken) return;
    call.setHeader(card.field, (paidIn(call, card.field) - asked + taken).text());
    startScriptAgain();
}

// Without a save the field goes back to what the terminal has taken, never to less.
void keepTaken(const DocumentCall& call) {
    const CardMoney& card = call.state.card;
    for (auto& [field, value] : call.state.untilSaved)
        if (field == card.field && amountOrZero(value) < card.sum()) value = card.sum().text();
}

void addPayment(const DocumentCall& call, const QString& id, const Amount& amount) {
    call.state.card.payments.push_back({id, amount, false, std::make_shared<PaymentInProgress>(id)});
    keepTaken(call);
}

// The terminal may give its answer while the cashier is asked about a doubt. An approval is asked about anew, and what
// it refused wasn't paid.
bool isForThis(UnsavedPayment& payment, const Amount& due) {
    const Phrase& question = payment.isCertain ? wasItForThis : wasItPaidAtAll;
    const bool isPaid = confirm(question.text().arg(FormatThousands(payment.amount.text()), payment.time, payment.payer,
                                                    FormatThousands(due.text())));
    if (payment.isCertain) return isPaid;
    const std::vector<UnsavedPayment> now = unsavedPayments({});
    const auto known = std::ranges::find(now, payment.id, &UnsavedPayment::id);
    if (isPaid || known == now.end() || !known->isCertain) return isPaid && known != now.end();
    payment = *known;
    return isForThis(payment, due);
}

// The next payment names what no sale has, whatever its amount. Who denies a doubt of this very document ends it.
Amount adoptUnsaved(DocumentCall& call, Amount due) {
    CardMoney& card = call.state.card;
    for (UnsavedPayment& payment : unsavedPayments(call.header(u"SubjectName"))) {
        if (due <= Amount()) break;
        if (card.has(payment.id) || (payment.wasNamed && payment.amount != due) || isOthers(call, payment)) continue;
        if (isForThis(payment, due)) {
            addPayment(call, payment.id, payment.amount);
            due -= payment.amount;
        } else if (!payment.isCertain && card.denied.contains(payment.id)) {
            dropPayment(payment.id);
        } else if (!std::exchange(payment.wasNamed, true)) {
            changeNoted(payment);
        }
    }
    return due;
}

// What the terminal didn't take isn't paid by card, whoever has written it there.
void dropUnpaid(const DocumentCall& call, const Amount& unpaid) {
    const CardMoney& card = call.state.card;
    if (!call.hasHeader(card.field)) return;
    const Amount rest = std::max(paidIn(call, card.field) - unpaid, card.sum());
    call.setHeader(card.field, rest.text());
    for (auto& [field, value] : call.state.untilSaved)
        if (field == card.field && amountOrZero(value) > rest) value = rest.text();
}

// What a payment of before covers isn't sent again. 0: nothing was taken, and the script is stopped.
Amount takeByCard(DocumentCall& call, const Amount& due) {
    const Amount open = adoptUnsaved(call, due);
    if (open <= Amount() && due > Amount()) return due - open;
    const QString& field = call.state.card.field;
    const TerminalPayment payment = takeAtTerminal(
        call, open.text(), call.header(u"SubjectName"),
        call.hasHeader(field) ? notByCard.text().arg(FormatThousands(open.text()), call.titleOf(field)) : QString());
    if (payment.taken.isZero()) {
        call.state.card.denied << payment.id;
        if (payment.wasSent) dropUnpaid(call, open);
        return {};
    }
    addPayment(call, payment.id, payment.taken);
    return due - open + payment.taken;
}

void tellNothingDue(const Amount& paid) {
    ShowAlert(nothingDue.text().arg(FormatThousands(paid.text())));
}

// Between the payment and the save much may happen: a refusal, Esc, the program's end.
void payAtTerminal(DocumentCall& call) {
    CardMoney& card = call.state.card;
    if (const QString field = call.p2.section(u'.', -1); call.hasHeader(field)) card.field = field;
    const bool isWholeAmount = call.p1.section(u'.', -1) == card.field;
    const Amount due = amountOf(call, call.p1) - card.sinceStored() - (isWholeAmount ? card.inField : Amount());
    if (due <= Amount() && !card.payments.empty()) {
        if (card.takenBy != runningScriptNumber()) tellNothingDue(paidIn(call, card.field));
    } else if (const Amount paid = paidIn(call, card.field); due.isZero() && !paid.isZero()) {
        // At another terminal, or in another window of the same document.
        return refuse(call, {nothingDue.text().arg(FormatThousands(paid.text()))});
    } else {
        const Amount taken = takeByCard(call, due);
        if (taken.isZero()) return;
        card.takenBy = runningScriptNumber();
        bookTaken(call, due, taken);
    }
    if (call.state.rest.amount == card.field) call.state.rest = {};
    card.left = leftToPay(call);
    std::erase_if(call.state.untilSaved, [&](const auto& held) { return held.first == card.field; });
}

// The keys that a shop has made itself hand over the amount alone, which stands in the card's field by then. A receipt
// has no such field, and the payment is its own all the same.
void payByOwnKey(DocumentCall& call) {
    const CardMoney& card = call.state.card;
    const Amount asked = amountOf(call, call.p1), due = asked - card.sum();
    if (call.hasHeader(card.field))
        paidIn(call, card.field) >= asked ? payAtTerminal(call)
                                          : RunAction(call.window, "PcPosBeh", call.p1, {}, {}, call.result);
    else
        due <= Amount() && !card.payments.empty() ? tellNothingDue(card.sum()) : void(takeByCard(call, due));
}

}  // namespace

extern const Commands documentPaymentCommands = {
    {"UntilSaved", In::Documents, "header fields",
     "What the script writes into them from here on goes back, unless it saves the document. A card amount that the "
     "terminal took is emptied first when more is due",
     holdUntilSaved},
    {"PayRest", In::Documents, "amount; other amount; total",
     "The amount takes what the other one leaves of the total, or all, and FollowTotal keeps it so", payRest},
    {"FollowTotal", In::Documents, "",
     "The amount of PayRest follows the total, until another is typed or another document comes", followTotal},
    {"PayAtTerminal", In::Documents, "value name of the amount; header field",
     "Takes at the card terminal what it hasn't taken for the document yet; the field keeps what it took, saved or not",
     payAtTerminal},
    {"PcPosBeh", In::Documents, "value name of the amount",
     "As PayAtTerminal where the document's card amount holds it, or has no field; else as in the library",
     payByOwnKey},
    {"AskWhetherPaid", In::Documents, "amount; account of walk-in customers",
     "When their stored document is another customer's now, asks whether the amount was paid; else it becomes 0. Asks "
     "about one that was typed since the save when they pay less than all, or another customer more than he owes, and "
     "about what a correction leaves too much",
     askWhetherPaid},
    {"TellPaidAlready", In::Documents, "amount",
     "Tells in passing when a receipt from the walk-in customer brings more than he owes", tellPaidAlready},
};
