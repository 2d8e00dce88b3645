// The console's frame, its options and its sending. The pages that ask the device are in ConsoleDevice.cpp.
#include "comm/sms/windows/Console.h"

#include "comm/sms/DeviceEvents.h"
#include "comm/sms/SmsHistory.h"
#include "comm/sms/codec/PhoneNumbers.h"
#include "comm/sms/modem/SmsDevice.h"
#include "comm/sms/windows/Composer.h"
#include "session/Services.h"
#include "toolkit/table/GridTable.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSpinBox>
#include <QTabWidget>

namespace {

constexpr Phrase isConnected{u"ارتباط برقرار می باشد", u"Connected", u"الاتصال قائم"};
constexpr Phrase isDisconnected{u"ارتباط قطع می باشد", u"Not connected", u"الاتصال مقطوع"};
constexpr Phrase needsConnection{u"ارتباط برقرار نمی باشد", u"The device is not connected", u"الجهاز غير متصل"};
constexpr Phrase badRange{u"محدوده شماره تلفنها صحیح وارد نشده است", u"The range of numbers is not valid",
                          u"نطاق الأرقام غير صحيح"};
constexpr Phrase noRecipient{u"گیرنده‌ای وارد نشده است", u"There is no recipient",
                             u"لا يوجد مستلم"};

constexpr qint64 longestRange = 100000;  // more is a slip of the finger, and takes a modem a week
const QString nameFirst = QStringLiteral("NameSend");

class WapPushChannel : public SmsChannel {
public:
    explicit WapPushChannel(QString url) : m_url(std::move(url)) {}
    SmsOutcome send(const QString& number, const QString& text) override {
        return smsDevice().SendWAPPush(number, text, m_url);
    }

private:
    QString m_url;
};

}  // namespace

TFrmSMS::TFrmSMS(ConsoleRequest request)
    : SmsFrame("chat-dots", Phrase{u"پیام کوتاه", u"Short messages", u"الرسائل القصيرة"}),
      m_request(std::move(request)) {
    resize(760, 560);
    m_state = plainLabel("state");
    m_connect = makeButton(Phrase{u"برقراري ارتباط", u"Connect", u"اتصال"}, "F5", [this] { connectDevice(); });
    m_disconnect = makeButton(Phrase{u"قطع ارتباط", u"Disconnect", u"قطع الاتصال"}, "F6", disconnectSmsDevice);
    body().addLayout(rowOf({m_state, m_connect, m_disconnect}));

    auto* pages = new QTabWidget(this);
    body().addWidget(pages, 1);
    addSendPage(*addPage(pages, Phrase{u"ارسال", u"Send", u"إرسال"}));
    if (!m_request.onlySends) {
        addMessagesPage(*addPage(pages, Phrase{u"پیام‌ها", u"Messages", u"الرسائل"}));
        addCallsPage(*addPage(pages, Phrase{u"تماس و کد دستوری", u"Calls and USSD", u"المكالمات والرموز"}));
        addDevicePage(*addPage(pages, Phrase{u"دستگاه", u"Device", u"الجهاز"}));
        addOptionsPage(*addPage(pages, Phrase{u"گزینه‌ها", u"Options", u"الخيارات"}));
    }
    m_send = addButton(Phrase{u"ارسال پيام", u"Send", u"إرسال"}, "F2", [this] { send(); });
    addClose();
    connect(pages, &QTabWidget::currentChanged, this, [this](int page) { m_send->setEnabled(page == 0); });

    auto* watch = new QTimer(this);  // the device can also be pulled out
    watch->callOnTimeout(this, [this] { showConnection(); });
    watch->start(300);
    showConnection();
    showKind();
    recount();
    m_typed.watch({m_numbers, m_from, m_to, m_url});  // the text is kept in any case
    const bool prepared = kind() == TickedRows || !m_request.SmsNumberList.isEmpty();
    (prepared ? static_cast<QWidget*>(m_send) : m_numbers)->setFocus();
}

void TFrmSMS::addSendPage(QFormLayout& page) {
    m_sendPage = &page;
    m_kind = choice("kind", {}, {});
    m_kind->unsetLayoutDirection();
    if (!rowRecipients().isEmpty())
        m_kind->addItem(Phrase{u"سطرهای انتخاب شده", u"The ticked rows", u"الأسطر المحددة"}, TickedRows);
    m_kind->addItem(Phrase{u"فهرست شماره‌ها", u"A list of numbers", u"قائمة أرقام"}, NumberList);
    m_kind->addItem(Phrase{u"محدوده شماره‌ها", u"A range of numbers", u"نطاق أرقام"}, NumberRange);
    if (!m_request.SmsNumberList.isEmpty()) m_kind->setCurrentIndex(m_kind->findData(NumberList));
    page.addRow(Phrase{u"گیرندگان", u"Recipients", u"المستلمون"}.text(), m_kind);
    page.addRow(Phrase{u"شماره‌ها", u"Numbers", u"الأرقام"}.text(),
                m_numbers = memo("numbers", Qt::LeftToRight));
    page.addRow(Phrase{u"از شماره", u"From", u"من الرقم"}.text(), m_from = latinField("from"));
    page.addRow(Phrase{u"تا شماره", u"To", u"إلى الرقم"}.text(), m_to = latinField("to"));
    page.addRow(Phrase{u"متن پیام", u"Text", u"النص"}.text(), m_text = memo("message", layoutDirection()));
    page.addRow(" ", m_count = plainLabel("count"));
    m_wapPush = tickBox("wapPush", "WAP Push", false);
    page.addRow(m_wapPush, m_url = latinField("url"));
    m_url->setPlaceholderText("https://");
    m_url->setEnabled(false);
    m_numbers->setMaximumHeight(110);
    m_numbers->setPlainText(m_request.SmsNumberList);
    m_text->setPlainText(commonSmsText());
    connect(m_wapPush, &QCheckBox::toggled, m_url, &QWidget::setEnabled);
    connect(m_kind, &QComboBox::currentIndexChanged, this, [this] { showKind(); });
    connect(m_text, &QPlainTextEdit::textChanged, this, [this] { recount(); });
}

// Each takes effect at once, and lasts as long as the program runs.
void TFrmSMS::addOptionsPage(QFormLayout& page) {
    SmsDevice& device = smsDevice();
    const auto addTick = [&](const char* name, const Phrase& caption, bool& option) {
        QCheckBox* box = tickBox(name, caption, option);
        connect(box, &QCheckBox::toggled, this, [this, &option](bool ticked) {
            option = ticked;
            recount();
        });
        page.addRow(box);
        return box;
    };
    const auto addNumber = [&](const Phrase& caption, int& option, int least, int most) {
        auto* box = new QSpinBox(this);
        box->setRange(least, most);
        box->setValue(option);
        box->setFixedWidth(120);
        connect(box, &QSpinBox::valueChanged, this, [&option](int value) { option = value; });
        page.addRow(caption.text(), box);
    };
    m_report = addTick("report", {u"تائيد ارسال پيام", u"Ask for delivery reports", u"طلب تقرير التسليم"},
                       device.options.RequestDeliveryReport);
    addTick("concatenated", {u"پیام‌های به هم پیوسته", u"Concatenated SMS", u"رسائل متصلة"},
            device.options.IsConcatenatedSMS);
    addTick("flash", {u"پیام فوری (Flash)", u"Flash SMS", u"رسالة فورية"}, device.options.IsFlashSMS);
    addTick("rejectCalls",
            {u"رد خودکار تماس‌ها", u"Auto Reject Incoming Call", u"رفض المكالمات تلقائيا"},
            device.RejectIncomingCall);
    addTick(
        "deleteNew",
        {u"حذف خودکار پیام‌های رسیده", u"Auto Delete New SMS", u"حذف الرسائل الواردة تلقائيا"},
        device.AutoDeleteNewSMS);
    addTick(
        "deleteReports",
        {u"حذف خودکار گزارش‌های تحویل", u"Auto Delete All Reports", u"حذف التقارير تلقائيا"},
        device.AutoDeleteAllReport);
    addNumber({u"فاصله پیام‌ها (ثانیه)", u"Seconds between messages", u"الثواني بين الرسائل"},
              device.SendInterval, 0, 60);
    addNumber({u"دفعات تلاش", u"Tries", u"عدد المحاولات"}, device.SendRetryTimes, 1, 10);
    addNumber({u"مهلت ارسال (ثانیه)", u"Seconds for a message", u"مهلة الإرسال بالثواني"}, device.SendTimeout, 1, 180);

    const QStringList periods{"1 Hour", "6 Hours", "1 Day", "3 Days", "1 Week", "Max Time"};
    QComboBox* validity = choice("validity", periods, periods.value(device.options.SMSValidity - 1));
    validity->setFixedWidth(120);
    connect(validity, &QComboBox::currentIndexChanged, this,
            [&device](int index) { device.options.SMSValidity = index + 1; });
    page.addRow(Phrase{u"مدت اعتبار پیام", u"Validity", u"مدة الصلاحية"}.text(), validity);
}

TFrmSMS::Kind TFrmSMS::kind() const {
    return Kind(m_kind->currentData().toInt());
}

void TFrmSMS::showKind() {
    const bool ownTexts =
        kind() == TickedRows && !m_request.SmsMessageField.isEmpty() && m_request.SmsMessageField != nameFirst;
    m_sendPage->setRowVisible(m_numbers, kind() == NumberList);
    for (QWidget* field : {m_from, m_to}) m_sendPage->setRowVisible(field, kind() == NumberRange);
    m_sendPage->setRowVisible(m_text, !ownTexts);
    m_sendPage->setRowVisible(m_count, !ownTexts);
}

void TFrmSMS::showConnection() {
    const bool connected = smsDevice().isConnected();
    m_state->setText(connected ? isConnected : isDisconnected);
    m_connect->setEnabled(!connected);
    m_disconnect->setEnabled(connected);
}

void TFrmSMS::recount() {
    m_count->setText(smsCountLine(m_text->toPlainText(), smsDevice().options.IsConcatenatedSMS));
}

QList<SmsRecipient> TFrmSMS::rowRecipients() const {
    if (!m_request.grid) return {};
    const QString& field = m_request.SmsMessageField;
    return tickedRecipients(*m_request.grid, {.phone = m_request.grid->ColumnByName(u"Mobile") ? "Mobile" : "S20",
                                              .message = field == nameFirst ? QString() : field});
}

// A number keeps its row wherever it stands in the list after the user's changes. A row's numbers are one person's, who
// gets the message once; of a typed line each number gets it.
QList<SmsRecipient> TFrmSMS::listRecipients() const {
    QStringList given = m_request.SmsNumberList.split(u';');
    const QStringList rows = m_request.SmsRowList.split(u';');
    for (QString& number : given) number = number.trimmed();
    QList<SmsRecipient> recipients;
    for (const QString& line : typedNumbers(m_numbers->toPlainText())) {
        const qsizetype place = given.indexOf(line);
        if (place >= 0) given[place].clear();
        for (const QString& number : place < 0 ? messagedNumbers(line) : QStringList(line))
            recipients << SmsRecipient{.number = number, .row = rows.value(place).toInt()};
    }
    return recipients;
}

QList<SmsRecipient> TFrmSMS::rangeRecipients() const {
    const QString from = dialNumber(m_from->text());
    const QString lead = from.startsWith(u'0') ? (from.startsWith("00") ? "00" : "0") : "";
    const qint64 first = from.toLongLong(), last = dialNumber(m_to->text()).toLongLong();
    QList<SmsRecipient> recipients;
    if (first <= 0 || last - first >= longestRange) return recipients;
    for (qint64 step = 0; step <= last - first; ++step)
        recipients << SmsRecipient{lead + QString::number(first + step)};
    return recipients;
}

// Numbers that have got the message leave the field, so that the next F2 goes on with the rest.
void TFrmSMS::keepUnsent(const QList<SmsRecipient>& recipients) {
    QStringList numbers, rows;
    for (const SmsRecipient& recipient : recipients) {
        numbers << recipient.number;
        rows << QString::number(recipient.row);
    }
    m_request.SmsNumberList = numbers.join(u';');
    m_request.SmsRowList = rows.join(u';');
    m_numbers->setPlainText(numbers.join(u'\n'));
    m_kind->setCurrentIndex(m_kind->findData(NumberList));  // of a range gaps may be left
}

void TFrmSMS::send() {
    if (m_to->text().trimmed().isEmpty() || dialNumber(m_to->text()) == "0") m_to->setText(m_from->text());
    smsDevice().options.IsConcatenatedSMS = true;
    if (auto* shown = findChild<QCheckBox*>("concatenated")) shown->setChecked(true);
    const QString text = m_text->toPlainText().trimmed();
    setCommonSmsText(m_text->toPlainText());
    if (!smsDevice().isConnected()) return ShowInfoBox(needsConnection);

    const bool isRange = kind() == NumberRange;
    SmsRun run{.commonText = text, .grid = m_request.grid, .logsHistory = !isRange};
    run.recipients = isRange ? rangeRecipients() : kind() == NumberList ? listRecipients() : rowRecipients();
    if (run.recipients.isEmpty()) return ShowInfoBox(isRange ? badRange : noRecipient);
    if (!maySend(run.recipients.size())) return;
    if (kind() == TickedRows && m_request.SmsMessageField == nameFirst)
        for (SmsRecipient& recipient : run.recipients) recipient.text = recipient.name + u'\r' + text;
    SmsRun asked = run;
    if (isRange)
        asked.recipients = {
            {.number = run.recipients.first().number + u'-' + run.recipients.last().number, .text = text}};
    if (!confirmRepeats(asked) || asked.recipients.isEmpty()) return;
    std::optional<SmsNote> rangeNote;
    isRange ? void(rangeNote.emplace(asked.recipients.first())) : std::swap(run, asked);

    QList<SmsRecipient> unsent = run.recipients;
    run.onOutcome = [&unsent, place = 0](const SmsRecipient&, const SmsOutcome& outcome) mutable {
        outcome.isSettled() ? unsent.removeAt(place) : void(++place);
    };
    WapPushChannel wapPush(m_url->text());
    const SmsResult result = runSms(m_wapPush->isChecked() ? static_cast<SmsChannel&>(wapPush) : smsDevice(), run);
    const bool hadAll = result.sent == run.recipients.size(), hadNone = result.sent + result.inDoubt == 0;
    if (rangeNote) rangeNote->settle({.handedOver = hadAll, .inDoubt = !hadAll && !hadNone});
    if (kind() != TickedRows && result.sent + result.inDoubt > 0) keepUnsent(unsent);
    refuse(result.failure);
    reportRefusals(result);
    if (result.failure.isEmpty() && result.sent > 0 && !result.cancelled) accept();
}

void TFrmSMS::done(int result) {
    setCommonSmsText(m_text->toPlainText());
    SmsFrame::done(result);
}
