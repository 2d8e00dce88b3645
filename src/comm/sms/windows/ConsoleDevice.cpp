// The console's pages that ask the device: its stored messages, what it tells of itself, calls and USSD.
#include "comm/sms/DeviceEvents.h"
#include "comm/sms/modem/SmsDevice.h"
#include "comm/sms/windows/Console.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTreeWidget>

namespace {

constexpr Phrase successful{u"انجام شد.", u"Successful.", u"تم بنجاح."};
constexpr Phrase whichPlace{u"پیام را انتخاب یا محل آن را وارد کنید.", u"Choose the message, or type its location.",
                            u"اختر الرسالة أو أدخل موقعها."};
constexpr int mostMessages = 51;
enum Column { FolderColumn = 1, LocationColumn = 3 };

constexpr Phrase columnTitles[] = {{u"ردیف", u"SN", u"م"},
                                   {u"پوشه", u"Folders", u"المجلد"},
                                   {u"وضعیت", u"Status", u"الحالة"},
                                   {u"محل", u"Location", u"الموقع"},
                                   {u"زمان", u"Time", u"الوقت"},
                                   {u"شماره", u"Number", u"الرقم"},
                                   {u"پیوسته", u"Concatenated", u"متصلة"},
                                   {u"پیام", u"Message", u"الرسالة"}};
constexpr Phrase states[] = {{u""},
                             {u"خوانده نشده", u"Unread", u"غير مقروءة"},
                             {u"خوانده شده", u"Read", u"مقروءة"},
                             {u"ارسال نشده", u"Unsent", u"غير مرسلة"},
                             {u"ارسال شده", u"Sent", u"مرسلة"}};
// In the order of DeviceInfo.
constexpr Phrase infoTitles[] = {{u"سازنده", u"Manufacturer", u"الصانع"},
                                 {u"مدل", u"Model", u"الطراز"},
                                 {u"IMEI"},
                                 {u"شبکه", u"Network", u"الشبكة"},
                                 {u"باتری", u"Battery", u"البطارية"},
                                 {u"قدرت آنتن", u"Signal", u"الإشارة"},
                                 {u"نسخه نرم‌افزار", u"Firmware", u"البرنامج الثابت"},
                                 {u"سخت‌افزار", u"Hardware", u"العتاد"},
                                 {u"زمان", u"Time", u"الوقت"},
                                 {u"مرکز پیام", u"Message centre", u"مركز الرسائل"}};

// "26/04/20,09:30:00+14" as the device writes it; nothing typed means now.
QDateTime typedTime(const QString& text) {
    if (text.trimmed().isEmpty()) return QDateTime::currentDateTime();
    return QDateTime::fromString("20" + latinDigits(text).trimmed().left(17), u"yyyy/MM/dd,HH:mm:ss");
}

}  // namespace

QPushButton* TFrmSMS::commandButton(const char* name, const QString& caption, std::function<void()> command) {
    QPushButton* button = makeButton(caption, {}, [this, command] {
        if (attempt(command)) ShowAlert(successful);
    });
    button->setObjectName(name);
    return button;
}

void TFrmSMS::addMessagesPage(QFormLayout& page) {
    m_messages = new QTreeWidget(this);
    m_messages->setRootIsDecorated(false);
    m_messages->setAlternatingRowColors(true);
    QStringList titles;
    for (const Phrase& title : columnTitles) titles << title;
    m_messages->setHeaderLabels(titles);
    m_messages->header()->setDefaultAlignment(Qt::AlignCenter);
    m_messages->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    page.addRow(m_messages);

    QPushButton* read = makeButton(Phrase{u"خواندن پيامها", u"Read the messages", u"قراءة الرسائل"}, "F7",
                                   [this] { attempt([this] { readMessages(); }); });
    m_folder = choice("folder", {}, {});
    QLineEdit* location = latinField("location");
    location->setPlaceholderText(columnTitles[LocationColumn]);
    QPushButton* remove = commandButton("delete", Phrase{u"حذف پيام", u"Delete", u"حذف الرسالة"}, [=, this] {
        bool isNumber = false;
        const int place = latinDigits(location->text()).toInt(&isNumber);
        if (!isNumber) throw DeviceError(whichPlace);
        smsDevice().DeleteSMS(m_folder->currentText(), place);
        location->clear();
        readMessages();
    });
    page.addRow(rowOf({read, m_folder, location, remove}));
    connect(m_messages, &QTreeWidget::currentItemChanged, this, [=, this](const QTreeWidgetItem* item) {
        if (!item) return;
        m_folder->setCurrentText(item->text(FolderColumn));
        location->setText(item->text(LocationColumn));
    });
}

void TFrmSMS::addDevicePage(QFormLayout& page) {
    for (const Phrase& title : infoTitles) {
        const auto what = DeviceInfo(m_info.size());
        QLineEdit* field = m_info.emplace_back(latinField("info"));
        QBoxLayout* row = rowOf({field});
        if (what == DeviceInfo::Time) {
            row->addWidget(commandButton("setTime", Phrase{u"تنظیم زمان", u"Set Time", u"ضبط الوقت"},
                                         [field] { smsDevice().SetTime(typedTime(field->text())); }));
        }
        if (what == DeviceInfo::Centre) {
            row->addWidget(commandButton("setCentre", Phrase{u"تنظيم مرکز پيام", u"Set the centre", u"ضبط المركز"},
                                         [field] { smsDevice().SetSMSCNumber(field->text()); }));
        }
        field->setReadOnly(row->count() == 1);
        page.addRow(title.text(), row);
    }
    QBoxLayout* last = rowOf({makeButton(Phrase{u"خواندن مشخصات", u"Refresh Info", u"تحديث المعلومات"}, "F8",
                                         [this] { attempt([this] { readInfo(); }); })});
    last->addStretch();
    page.addRow(" ", last);
}

void TFrmSMS::addCallsPage(QFormLayout& page) {
    QLineEdit* number = latinField("callNumber");
    QPushButton* dial = commandButton("dial", Phrase{u"تماس", u"Dial Call", u"اتصال"},
                                      [number] { smsDevice().DialCall(number->text()); });
    QPushButton* end =
        commandButton("endCall", Phrase{u"پایان تماس", u"End Call", u"إنهاء المكالمة"}, [] { smsDevice().EndCall(); });
    page.addRow(Phrase{u"شماره", u"Number", u"الرقم"}.text(), rowOf({number, dial, end}));
    QLineEdit* tones = latinField("tones");
    page.addRow("DTMF", rowOf({tones, commandButton("sendTones", Phrase{u"ارسال DTMF", u"Send DTMF", u"إرسال DTMF"},
                                                    [tones] { smsDevice().SendDTMF(tones->text()); })}));
    QLineEdit* code = latinField("ussd");
    page.addRow("USSD", rowOf({code, commandButton("dialUssd", Phrase{u"ارسال کد", u"Dial USSD", u"طلب USSD"},
                                                   [code] { dialUssd(code->text()); })}));
}

void TFrmSMS::connectDevice() {
    const bool connected = connectSmsDevice();
    showConnection();
    if (!connected || m_request.onlySends) return;
    m_report->setChecked(smsDevice().options.RequestDeliveryReport);
    attempt([this] {
        readFolders();
        readInfo();
        readMessages();
    });
}

void TFrmSMS::readFolders() {
    m_folder->clear();
    m_folder->addItems(smsDevice().folders());
}

void TFrmSMS::readInfo() {
    for (qsizetype what = 0; what < m_info.size(); ++what) m_info[what]->setText(smsDevice().info(DeviceInfo(what)));
}

void TFrmSMS::readMessages() {
    m_messages->clear();
    if (m_folder->count() == 0) readFolders();
    for (int index = 0; index < m_folder->count(); ++index) {
        const QString folder = m_folder->itemText(index);
        for (const ShortMessage& message : smsDevice().ReadAllSMS(folder)) {
            const int count = m_messages->topLevelItemCount();
            if (count == mostMessages) return;
            new QTreeWidgetItem(m_messages, {QString::number(count + 1), folder, states[message.status],
                                             QString::number(message.location), QChar(0x200E) + message.time,
                                             message.number, message.concatenated, message.text.simplified()});
        }
    }
}
