/*
 * Sends one payment from a detached thread, because the library's call blocks, while a modal
 * window polls what has been heard so far. Thread, terminal callback and window share a Payment,
 * whose lock guards the result, the answer and the late handler. The window closes on an answer,
 * on a non-zero result or at its deadline, and payByCard then judges what is there. From that
 * moment further answers go to the late handler, and the same judgement is applied to them.
 */
#include "comm/terminal/CardPayment.h"

#include "dialogs/DialogFrame.h"
#include "session/SettingsFile.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QLabel>
#include <QProgressBar>
#include <QTimer>

#include <deque>
#include <mutex>
#include <thread>

namespace {

constexpr Phrase title{u"پرداخت با کارت", u"Card payment", u"الدفع بالبطاقة"},
    waiting{u"مبلغ %1 به کارت‌خوان فرستاده شد. منتظر پاسخ…",
            u"%1 was sent to the terminal. Waiting for its answer…", u"أرسل المبلغ %1 إلى الجهاز. بانتظار الرد…"},
    cancel{u"انصراف", u"Cancel", u"إلغاء"},
    noAnswer{u"پاسخ روشنی از کارت‌خوان نرسید.", u"The terminal gave no clear answer.",
             u"لم يصل رد واضح من الجهاز."},
    otherAmount{u"کارت‌خوان مبلغ دیگری را اعلام کرد: %1",
                u"The terminal reported another amount: %1", u"أعلن الجهاز مبلغا آخر: %1"},
    reference{u"شماره پیگیری: %1", u"Reference: %1", u"رقم المرجع: %1"},
    noTerminal{
        u"نخست نشانی و درگاه کارت‌خوان را وارد کنید: پیام و دستگاه‌ها، کارت‌خوان و فکس.",
        u"Enter the card terminal's address and port first: Messages and devices, Card terminal and fax.",
        u"أدخل عنوان جهاز البطاقات ومنفذه أولا: الرسائل والأجهزة، جهاز البطاقات والفاكس."};

constexpr int lastWordMs = 1500;  // for an answer that crosses a cancel or the end of the time

// The thread that waits in the library outlasts the window, and so may the terminal's answer: nobody knows when the
// last one has come, so these few bytes stay.
struct Payment {
    std::mutex lock;
    // Empty until DoPayment returns. A zero doesn't end the waiting; the answer is still to come.
    std::optional<int> result;
    std::optional<TPosEventArgs> answer;
    std::function<void(const TPosEventArgs&)> late;  // once the window is closed
    TPosInterface terminal;

    // Keeps the first answer, but lets an approval replace it: a refusal followed by an approval
    // ends as approved, and not the other way round.
    void hear(const TPosEventArgs& said, int amount) {
        const std::lock_guard guard(lock);
        if (late)
            late(said);
        else if (!answer || outcomeOf(said, amount).kind == CardOutcome::Approved)
            answer = said;
    }
};

Payment& newPayment() {
    // Made with new and never deleted, so not even the program's exit destroys it under a waiting
    // thread. A deque leaves earlier elements in place as it grows, which keeps the references to
    // them valid.
    static auto& all = *new std::deque<Payment>;
    return all.emplace_back();
}

// The request never left this machine, or the library itself turned it down.
bool neverBegan(int result) {
    // 6 and 7, the timeout and the cancellation in GetResponseErrorMessage, are left out, because
    // the terminal may have had the request by then.
    return (result >= 1 && result <= 5) || result == 8 || result == 9;
}

class PaymentWindow : public DialogFrame {
public:
    // The window waits a little longer than the library: 120000 ms becomes 121500.
    PaymentWindow(Payment& payment, int amount, int timeoutMs)
        : DialogFrame("credit-card"), m_payment(payment), m_bar(new QProgressBar(this)), m_end(timeoutMs + lastWordMs) {
        setHeading(title);
        setObjectName("cardPayment");
        body().addWidget(new QLabel(waiting.text().arg(FormatThousands(QString::number(amount))), this));
        body().addWidget(m_bar);
        m_bar->setTextVisible(false);
        addButton(cancel, "Esc", [this] { reject(); });
        setMinimumWidth(420);
        m_watch.callOnTimeout([this] { look(); });
        m_watch.start(50);
    }

    bool wasCancelled() const { return m_cancelled; }
    void reject() override {
        // Doesn't close the window: it asks the terminal to stop and leaves 1500 ms for a last
        // answer, after which look closes it. A second Esc returns here, so it can't prolong the
        // wait.
        if (std::exchange(m_cancelled, true)) return;
        m_payment.terminal.CancelExecution();
        m_end.setRemainingTime(lastWordMs);
    }

private:
    bool isOver() const {
        const std::lock_guard guard(m_payment.lock);
        return m_payment.answer || m_payment.result.value_or(0) != 0;
    }
    void look() {
        if (isOver()) return accept();
        m_bar->setValue(std::clamp(m_payment.terminal.PercentElapsedTime(), 0, 100));
        if (!m_end.hasExpired()) return;
        // When the time runs out the terminal is told to stop, unless a cancel has done so
        // already.
        if (!m_cancelled) m_payment.terminal.CancelExecution();
        accept();
    }

    Payment& m_payment;
    QProgressBar* m_bar;
    QDeadlineTimer m_end;
    QTimer m_watch;
    bool m_cancelled = false;
};

}  // namespace

CardOutcome outcomeOf(const TPosEventArgs& answer, int amount) {
    bool isNumber = false;
    const int code = answer.Code.toInt(&isNumber);
    // Must come first, since ErrorMsg throws a ConversionError for a code that isn't a number.
    if (!answer.IsValid() || !isNumber) return {CardOutcome::Unknown, noAnswer};
    // The bank's answer was lost, the slip wasn't printed, the time ran out: the card may have been charged.
    if (code == 400 || code == 410 || code == 777) return {CardOutcome::Unknown, answer.ErrorMsg()};
    if (code != 0) return {CardOutcome::Refused, answer.ErrorMsg()};
    // An unreadable or negative amount counts as 0.
    const Amount taken(double(std::max(0, answer.PaymentAmount.toInt())));
    // Code 0 alone is no approval: with 50000 asked and 5000 reported, the outcome is Unknown and
    // taken is 5000.
    if (taken != Amount(amount))
        return {CardOutcome::Unknown, otherAmount.text().arg(answer.PaymentAmount.left(20)), taken};
    return {CardOutcome::Approved, answer.ErrorMsg() + u'\n' + reference.text().arg(answer.RRN.left(30)), taken};
}

CardOutcome payByCard(int amount, int timeoutMs, std::function<void(const CardOutcome&)> late) {
    Payment& payment = newPayment();
    TPosInterface& terminal = payment.terminal;
    terminal.IPAddress = setting("cardTerminal", "address").trimmed();
    terminal.PortNo = setting("cardTerminal", "port").toInt();
    // Checked here, before the thread starts: the same DeviceError thrown by TPosInterface inside
    // the thread would end the program.
    if (terminal.IPAddress.isEmpty() || terminal.PortNo == 0) throw DeviceError(noTerminal);
    // Set before the thread starts, because the answer may come while DoPayment is still running.
    terminal.OnPaymentResponse = [&payment, amount](const TPosEventArgs& answer) { payment.hear(answer, amount); };
    std::thread([&payment, amount, timeoutMs] {
        // Called without the lock, or hear couldn't store an answer until the call had returned.
        const int result = payment.terminal.DoPayment(amount, {}, {}, timeoutMs);
        const std::lock_guard guard(payment.lock);
        payment.result = result;
    }).detach();
    PaymentWindow window(payment, amount, timeoutMs);
    window.exec();

    // Held until the return, so an answer is either stored before the judgement below or goes to
    // the late handler after it.
    const std::lock_guard guard(payment.lock);
    payment.late = [late = std::move(late), amount](const TPosEventArgs& answer) {
        // The handler is set even if the caller gave none. invokeMethod brings the call into the
        // application object's thread.
        if (late && QCoreApplication::instance())
            QMetaObject::invokeMethod(QCoreApplication::instance(), [=] { late(outcomeOf(answer, amount)); });
    };
    // An answer from the terminal counts for more than the library's return value.
    if (payment.answer) return outcomeOf(*payment.answer, amount);
    const int result = payment.result.value_or(0);
    const QString reason = TPosInterface::GetResponseErrorMessage(result);
    if (neverBegan(result)) return {CardOutcome::Refused, reason};
    // Result 0 has an empty reason, and trimming removes the line break left over.
    return {CardOutcome::Unknown, (noAnswer.text() + u'\n' + reason).trimmed(), {}, window.wasCancelled()};
}
