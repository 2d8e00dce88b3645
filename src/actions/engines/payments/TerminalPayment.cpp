/*
 * Sends an amount to the card terminal, settles with the cashier whether it was paid, and keeps
 * the list of unsaved payments in step. takeAtTerminal checks the amount and asks first; send
 * notes the payment, waits for the terminal and returns what was taken. The callback given to
 * payByCard shares a LastWord with send, so an answer that comes after send has returned still
 * finds the payment's id, amount and payer.
 */
#include "actions/engines/payments/TerminalPayment.h"

#include "actions/engines/messages/Refusals.h"
#include "comm/terminal/CardPayment.h"
#include "comm/terminal/UnsavedPayments.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase sendAmount{u"مبلغ %1 به کارت‌خوان فرستاده شود؟",
                            u"Send %1 to the card terminal?", u"هل يرسل المبلغ %1 إلى جهاز البطاقات؟"},
    wrongAmount{u"این مبلغ را نمی‌توان به کارت‌خوان فرستاد: %1",
                u"The card terminal can't take this amount: %1", u"لا يمكن إرسال هذا المبلغ إلى جهاز البطاقات: %1"},
    succeeded{u"آیا عملیات کارت‌خوان با موفقیت انجام شد؟",
              u"Did the payment at the terminal succeed?", u"هل نجحت العملية على جهاز البطاقات؟"},
    paid{u"مبلغ %1 با کارت پرداخت شد.", u"%1 was paid by card.", u"تم دفع %1 بالبطاقة."},
    paidLate{
        u"پاسخ دیرهنگام کارت‌خوان: مبلغ %1 از «%2» گرفته شد.\rپرداخت بعدی با کارت‌خوان می‌پرسد برای کدام فروش بود.",
        u"The card terminal answers late: it took %1 from \"%2\".\rThe next payment at the terminal asks which sale "
        u"that was for.",
        u"رد متأخر من جهاز البطاقات: أخذ المبلغ %1 من «%2».\rالدفع التالي بالجهاز يسأل عن أي بيع كان."},
    refusedLate{
        u"پاسخ دیرهنگام کارت‌خوان: مبلغ %1 از «%2» گرفته نشد، اما پرداخت‌شده اعلام شده است.",
        u"The card terminal answers late: it didn't take %1 from \"%2\", though it was said to be paid.",
        u"رد متأخر من جهاز البطاقات: لم يأخذ المبلغ %1 من «%2»، مع أنه سجل مدفوعا."};

// The same payment as the terminal has described it last.
struct LastWord {
    UnsavedPayment payment;
    CardOutcome::Kind kind = CardOutcome::Unknown;
    QString note = {};

    // Looks in the list as it is now; nothing means that the payment has been taken off since.
    std::optional<UnsavedPayment> noted() const {
        for (const UnsavedPayment& each : unsavedPayments({}))
            if (each.id == payment.id) return each;
        return {};
    }
};

// The window is closed, and another sale may be open by now: the payment belongs to its own.
void hearLate(LastWord& last, const CardOutcome& said) {
    // Both are read before last.kind is overwritten, because the branches below need to know what
    // was said before.
    const bool isRefused = said.kind == CardOutcome::Refused, wasRefused = last.kind == CardOutcome::Refused;
    // A repeated refusal brings nothing new, nor does any other answer that names no amount.
    if (isRefused ? wasRefused : said.taken.isZero()) return;
    last.kind = said.kind;
    last.note = said.note;
    const auto tell = [&](const Phrase& text, const Amount& amount) {
        ShowAlertErr(text.text().arg(FormatThousands(amount.text()), last.payment.payer));
    };
    const std::optional<UnsavedPayment> noted = last.noted();
    if (isRefused) {
        // A listed payment in doubt is simply dropped. One that is certain, or has left the list,
        // may have been counted as paid already, so the user is told.
        const bool isDoubt = noted && !noted->isCertain;
        isDoubt ? void(dropPayment(last.payment.id)) : tell(refusedLate, last.payment.amount);
    } else if (noted ? !noted->isCertain : wasRefused || !last.payment.isCertain) {
        last.payment.amount = said.taken;
        last.payment.isCertain = true;
        noteAgain(last.payment);
        tell(paidLate, said.taken);
    }
}

// The cashier has the slip and so the last word, but Enter alone never confirms a payment that is in doubt.
TerminalPayment send(const Amount& amount, const QString& payer, const QString& ifRefused) {
    // The result has no id and nothing taken, which makes takeAtTerminal stop the script.
    const auto refused = [&](const QString& note) {
        ShowInfoBox(ifRefused.isEmpty() ? note : note + u'\r' + ifRefused);
        return TerminalPayment{.wasSent = true};
    };
    // Shared with the callback, which may outlive this call. As `payment` refers into it, a late
    // answer during the cashier's question also changes what is returned below.
    const auto last = std::make_shared<LastWord>();
    UnsavedPayment& payment = last->payment;
    payment = {.id = notePayment(amount, payer), .amount = amount, .payer = payer};
    const PaymentInProgress atTerminal(payment.id);
    CardOutcome outcome;
    try {
        outcome =
            payByCard(amount.text().toInt(), cardPaymentMs, [last](const CardOutcome& said) { hearLate(*last, said); });
    } catch (const DeviceError& error) {
        // A device error takes the same way as a refusal, with its reason as the note.
        outcome = {CardOutcome::Refused, error.reason()};
    }
    // Set before the question is asked, so that hearLate can compare a late answer with this one.
    last->kind = outcome.kind;
    if (outcome.kind == CardOutcome::Refused) {
        dropPayment(payment.id);
        return refused(outcome.note);
    }
    // The terminal's amount wins: if 500 was sent and 450 taken, 450 is listed and returned.
    if (!outcome.taken.isZero()) payment.amount = outcome.taken;
    payment.isCertain = outcome.kind == CardOutcome::Approved;
    noteAgain(payment);
    if (outcome.wasCancelled) return {payment.id, {}, true};  // the next payment names the cancelled one
    const QString question = outcome.note + u'\n' + succeeded.text();
    // After a no the id goes back with nothing taken: the payment stays in the list, but the
    // caller's script stops.
    if (!(payment.isCertain ? confirmUsual(question) : confirm(question))) return {payment.id, {}, true};
    if (last->kind == CardOutcome::Refused) return refused(last->note);  // said while the cashier was asked
    // The exchange yields the old value, so the list is written again only when the cashier's yes
    // has settled a doubt.
    if (!std::exchange(payment.isCertain, true)) noteAgain(payment);
    return {payment.id, payment.amount, true};
}

}  // namespace

TerminalPayment takeAtTerminal(const Call& call, const QString& typed, const QString& payer, const QString& ifRefused) {
    const Amount amount = amountOrZero(typed);
    // send converts the amount to an int, so 0, -5, 12.5 and 2147483648 are all turned down here,
    // as is text that is no number.
    if (amount <= Amount() || amount > Amount(std::numeric_limits<int>::max()) || amount != amount.truncated()) {
        refuse(call, {wrongAmount.text().arg(typed)});
        return {};
    }
    TerminalPayment payment;
    if (confirmUsual(sendAmount.text().arg(FormatThousands(amount.text())))) payment = send(amount, payer, ifRefused);
    // Nothing taken also covers a user who chose not to send; that stops the script too.
    payment.taken.isZero() ? call.stop() : ShowAlert(paid.text().arg(FormatThousands(payment.taken.text())));
    return payment;
}
