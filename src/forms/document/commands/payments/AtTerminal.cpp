// Card payments that the terminal takes for a document.
#include "actions/Command.h"
#include "actions/Script.h"
#include "actions/StatementsBehind.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/payments/TerminalPayment.h"
#include "actions/library/Library.h"
#include "comm/terminal/UnsavedPayments.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "forms/document/commands/payments/RestOfTotal.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase wasItForThis{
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
    notByCard{
        u"مبلغ %1 پرداخت با کارت به حساب نمی‌آید. اگر کارت‌خوان دیگری آن را گرفت، در «%2» وارد کنید.",
        u"%1 doesn't count as paid by card. If another terminal takes it, enter it in \"%2\".",
        u"لا يحسب المبلغ %1 مدفوعا بالبطاقة. إذا أخذه جهاز آخر فأدخله في «%2»."};

// If another amount than `asked` was paid by card, writes that into the document. The script starts again, since its
// earlier steps worked with the former amount.
void bookTaken(DocumentCall& call, const Amount& asked, const Amount& taken) {
    const CardMoney& card = call.state.card;
    if (asked == taken) return;
    call.setHeader(card.field, (headerAmount(call, card.field) - asked + taken).text());
    startScriptAgain();
}

// Changes the value that the card amount gets back if the script ends without a save.
template <class Change>
void changeFormerCard(const DocumentCall& call, const Change& change) {
    for (auto& [field, value] : call.state.untilSaved) {
        const Amount before = amountOrZero(value), changed = change(before);
        if (field == call.state.card.field && changed != before) value = changed.text();
    }
}

void addPayment(const DocumentCall& call, const QString& id, const Amount& amount) {
    call.state.card.payments.push_back({id, amount, false, std::make_shared<PaymentInProgress>(id)});
    changeFormerCard(call, [taken = call.state.card.sum()](const Amount& former) { return std::max(former, taken); });
}

// Asks whether an earlier card payment was for this sale. The terminal may still answer meanwhile: a payment that
// it refuses doesn't count, and after a "No" to one that it approves, the cashier is asked again.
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

// Asks whether earlier card payments without a sale were for this one, and returns what is still due after them. A
// payment is offered to one sale whatever its amount, and later only to sales with exactly the payment's amount due.
Amount adoptUnsaved(DocumentCall& call, Amount due) {
    CardMoney& card = call.state.card;
    for (UnsavedPayment& payment : unsavedPayments(call.header(u"SubjectName"))) {
        if (due <= Amount()) break;
        if (card.has(payment.id) || (payment.wasNamed && payment.amount != due) || isOthers(call, payment)) continue;
        if (isForThis(payment, due)) {
            addPayment(call, payment.id, payment.amount);
            due -= payment.amount;
        } else if (!payment.isCertain && card.denied.contains(payment.id)) {
            dropPayment(payment.id);  // it was sent for this document, so a "No" means that it wasn't paid
        } else if (!std::exchange(payment.wasNamed, true)) {
            changeNoted(payment);
        }
    }
    return due;
}

// Takes out of the document's card amount what terminal or cashier didn't confirm, or it would count as paid.
void dropUnpaid(const DocumentCall& call, const Amount& unpaid) {
    const CardMoney& card = call.state.card;
    if (!call.hasHeader(card.field)) return;
    const Amount rest = std::max(headerAmount(call, card.field) - unpaid, card.sum());
    call.setHeader(card.field, rest.text());
    call.state.rest.end(card.field);
    changeFormerCard(call, [&](const Amount& former) { return std::min(former, rest); });
}

// Collects the due amount by card. Earlier payments may cover a part or all of it, and the terminal takes the rest.
// Returns how much was paid, but 0 if the terminal took nothing of the rest: then the script is stopped.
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

// Takes at the terminal what isn't paid by card yet. Earlier payments for the document may be there already, from
// before a save that was refused or cut off.
void payAtTerminal(DocumentCall& call) {
    CardMoney& card = call.state.card;
    if (const QString field = call.p2.section(u'.', -1); call.hasHeader(field)) card.field = field;
    const bool isWholeAmount = call.p1.section(u'.', -1) == card.field;
    const Amount due = amountOf(call, call.p1) - card.sinceStored() - (isWholeAmount ? card.inField : Amount());
    if (due.isZero() && headerAmount(call, card.field).isZero() && !paidAhead(call).amount.isZero())
        return;  // money on the party's account, or cash, has paid all
    if (due <= Amount() && !card.payments.empty()) {
        if (card.takenBy != runningScriptNumber()) tellNothingDue(headerAmount(call, card.field));
    } else if (const Amount paid = headerAmount(call, card.field); due.isZero() && !paid.isZero()) {
        // Nothing is left to take: the books have the card amount as paid already.
        return refuse(call, {nothingDue.text().arg(FormatThousands(paid.text()))});
    } else {
        const Amount taken = takeByCard(call, due);
        if (taken.isZero()) return;
        card.takenBy = runningScriptNumber();
        bookTaken(call, due, taken);
    }
    call.state.rest.end(card.field);
    card.left = leftToPay(call);
    std::erase_if(call.state.untilSaved, [&](const auto& held) { return held.first == card.field; });
}

// Card payment by a key that the shop has made itself. The document keeps the payment if its card field has at least
// the key's amount, or if it has no card field. Else the command PcPosBeh of actions/library takes the money.
void payByOwnKey(DocumentCall& call) {
    const CardMoney& card = call.state.card;
    const Amount asked = amountOf(call, call.p1), due = asked - card.sum();
    if (call.hasHeader(card.field))
        headerAmount(call, card.field) >= asked ? payAtTerminal(call)
                                                : RunAction(call.window, "PcPosBeh", call.p1, {}, {}, call.result);
    else
        due <= Amount() && !card.payments.empty() ? tellNothingDue(card.sum()) : void(takeByCard(call, due));
}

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

}  // namespace

extern const Commands documentCardPaymentCommands = {
    {"UntilSaved", In::Documents, "header fields",
     "What the script writes into them from here on goes back, unless it saves the document. A card amount that the "
     "terminal took is emptied first when more is due",
     holdUntilSaved},
    {"PayAtTerminal", In::Documents, "value name of the amount; header field",
     "Takes at the card terminal what it hasn't taken for the document yet; the field keeps what it took, saved or not",
     payAtTerminal},
    {"PcPosBeh", In::Documents, "value name of the amount",
     "As PayAtTerminal where the document's card amount holds it, or has no field; else as in the library",
     payByOwnKey},
};
