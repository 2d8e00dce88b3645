#include "comm/sms/windows/BulkSender.h"

#include "comm/sms/SmsHistory.h"
#include "comm/sms/codec/PhoneNumbers.h"
#include "comm/sms/modem/ModemChannels.h"
#include "session/Services.h"

#include <QGridLayout>
#include <QLabel>
#include <QPlainTextEdit>

namespace {

constexpr Phrase sendingTo{u"در حال ارسال پيام به", u"Sending to", u"جار الإرسال إلى"};
constexpr Phrase again{u"تلاش مجدد", u"retry", u"إعادة المحاولة"};
constexpr Phrase hasEnded{u"پايان عمليات ارسال پيام کوتاه", u"Sending has ended", u"انتهى الإرسال"};
constexpr Phrase noModem{u"ارتباط قطع می باشد", u"Not connected", u"الاتصال مقطوع"};
constexpr Phrase incomplete{u"متن پیام و دست کم یک شماره را وارد کنید.", u"Enter the text and at least one number.",
                            u"أدخل النص ورقما واحدا على الأقل."};

PortSettings modemPort() {
    const auto stored = storedModemSettings();
    return stored ? stored->port() : PortSettings{.name = "COM6", .baudRate = 115200};
}

}  // namespace

TFrmNewSMS::TFrmNewSMS()
    : SmsFrame("send", Phrase{u"ارسال گروهی پیام کوتاه", u"Bulk messages", u"إرسال جماعي للرسائل"}),
      m_text(memo("message", layoutDirection())),
      m_numbers(memo("numbers", Qt::LeftToRight)),
      m_sent(memo("sent", Qt::LeftToRight)),
      m_unsent(memo("unsent", Qt::LeftToRight)),
      m_log(memo("log", Qt::LeftToRight)),
      m_state(plainLabel("state")) {
    resize(680, 600);
    for (QPlainTextEdit* shown : {m_sent, m_unsent, m_log}) {
        shown->setReadOnly(true);
        shown->setFocusPolicy(Qt::ClickFocus);
    }
    m_log->setMaximumBlockCount(2000);

    body().addWidget(plainLabel("", Phrase{u"متن پیام", u"Text", u"النص"}));
    body().addWidget(m_text, 2);
    body().addLayout(rowOf({plainLabel("", Phrase{u"شماره‌ها، هر یک در یک سطر",
                                                  u"Numbers, one a line", u"الأرقام، رقم في كل سطر"}),
                            plainLabel("", Phrase{u"ارسال شده", u"Sent", u"المرسلة"}),
                            plainLabel("", Phrase{u"ارسال نشده", u"Not sent", u"غير المرسلة"})}));
    body().addLayout(rowOf({m_numbers, m_sent, m_unsent}), 3);
    body().addWidget(plainLabel("", Phrase{u"گفتگو با مودم", u"Modem log", u"سجل المودم"}));
    body().addWidget(m_log, 1);
    body().addWidget(m_state);
    addButton(Phrase{u"ارسال متن فارسي", u"Send in any script", u"إرسال نص عربي"}, "F2", [this] { send(Mode::Pdu); });
    addButton(Phrase{u"ارسال متن انگليسي", u"Send Latin text", u"إرسال نص إنجليزي"}, "F3",
              [this] { send(Mode::Text); });
    addClose();
    m_typed.watch({m_text, m_numbers});
    m_text->setFocus();
}

void TFrmNewSMS::send(Mode mode) {
    QStringList numbers;
    for (const QString& line : typedNumbers(m_numbers->toPlainText())) numbers << messagedNumbers(line);
    if (numbers.isEmpty() || m_text->toPlainText().trimmed().isEmpty()) return refuse(incomplete);
    if (!maySend(numbers.size())) return;
    SmsRun run{.commonText = m_text->toPlainText(), .attempts = 3};
    for (const QString& number : numbers) run.recipients << SmsRecipient{number};
    if (!confirmRepeats(run)) return;
    const auto log = [this](const QString& text) {
        m_log->moveCursor(QTextCursor::End);
        m_log->insertPlainText(QString(text).remove(u'\r'));
    };
    std::unique_ptr<SmsChannel> channel;
    if (!attempt([&] { channel = modemChannel(modemPort(), {.textMode = mode == Mode::Text, .log = log}); }))
        return ShowInfoBox(noModem);

    m_sent->clear();
    m_unsent->clear();
    run.onAttempt = [this](const SmsRecipient& recipient, int attempt) {
        const QString retry = attempt > 1 ? QString(" (%1 %2)").arg(again.text()).arg(attempt - 1) : QString();
        m_state->setText(sendingTo.text() + u' ' + recipient.number + retry);
    };
    run.onOutcome = [this](const SmsRecipient& recipient, const SmsOutcome& outcome) {
        (outcome.isSettled() ? m_sent : m_unsent)->appendPlainText(recipient.number + (outcome.inDoubt ? " ?" : ""));
    };
    const SmsResult result = runSms(*channel, run);
    for (const SmsRecipient& untried : run.recipients.mid(result.tried())) m_unsent->appendPlainText(untried.number);
    m_numbers->setPlainText(m_unsent->toPlainText());  // the next run goes on with the unsent numbers
    if (m_numbers->toPlainText().isEmpty()) m_typed.stored();
    m_state->setText(hasEnded);
    refuse(result.failure.isEmpty() ? result.lastRefusal : result.failure);
}
