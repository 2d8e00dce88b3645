/*
 * Fills four tabs from the stored settings, tries the modem with the values as typed, and writes
 * the values back on saving. The modem and the provider's account have fields of their own; the
 * other values sit in a list that pairs an edit with its group, its key and the text it was loaded
 * with. One reading of the modem page serves the test, the saving and the parameter line, so these
 * three can't disagree. The pages must be built before the fields are watched or focused, since
 * building them is what sets the field pointers.
 */
#include "comm/sms/windows/SettingsWindow.h"

#include "catalog/DmHesab.h"
#include "comm/Secrets.h"
#include "comm/sms/WebSenders.h"
#include "comm/sms/modem/SmsDevice.h"
#include "comm/web/Outside.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/SettingsFile.h"
#include "toolkit/values/Texts.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTabWidget>

namespace {

constexpr Phrase settingsRight{u"صحت تنظیمات جهت ارسال پیام کوتاه تائید میگردد", u"The settings work.",
                               u"الإعدادات صحيحة."};
constexpr Phrase settingsWrong{u"خطا در تنظیمات لطفا تنظیمات صحیح را وارد نمائید",
                               u"The settings are wrong. Please correct them.", u"الإعدادات غير صحيحة. يرجى تصحيحها."};
constexpr Phrase saved{u"تنظیمات ذخیره گردید", u"The settings were saved.", u"تم حفظ الإعدادات."};
constexpr Phrase centreHint{u"خالی: شماره‌ای که سیم‌کارت می‌شناسد",
                            u"Leave empty to use the SIM card's own", u"فارغ: الرقم المحفوظ في البطاقة"};

// Chooses the hidden field and the pair of functions that read and write the value. Loading and
// saving both ask here, so a secret key is read from the same store it was written to.
bool isSecret(const QString& key) {
    return key == u"password";
}

QString captionOf(const QString& key) {
    static const QHash<QString, Phrase> captions{
        {"address", {u"نشانی سرویس", u"Address", u"عنوان الخدمة"}},
        {"namespace", {u"فضای نام", u"Namespace", u"نطاق الأسماء"}},
        {"domain", {u"دامنه", u"Domain", u"النطاق"}},
        {"company", {u"نام شرکت", u"Company", u"الشركة"}},
        {"dtd", {u"نشانی DTD", u"DTD address", u"عنوان DTD"}},
        {"user", {u"نام کاربری", u"User name", u"اسم المستخدم"}},
        {"password", {u"رمز", u"Password", u"كلمة المرور"}},
        {"sender", {u"شماره فرستنده", u"Sender's number", u"رقم المرسل"}},
    };
    // A key without an entry gets a default Phrase, so a key newly passed to addStoredFields needs
    // a caption here too.
    return captions.value(key);
}

}  // namespace

TFrmSettingSMS::TFrmSettingSMS()
    : SmsFrame("gear", Phrase{u"تنظیمات پیام کوتاه", u"Message settings", u"إعدادات الرسائل"}) {
    setMinimumWidth(560);  // for an address
    auto* pages = new QTabWidget(this);
    body().addWidget(pages);
    addModemPage(*addPage(pages, Phrase{u"مودم", u"Modem", u"المودم"}));
    addProviderPage(*addPage(pages, Phrase{u"سرویس پیامک", u"Provider", u"مزود الخدمة"}));
    // The order of the keys is the order of the rows. Group and key together find the value in the
    // settings, so renaming either loses touch with what is already stored.
    addStoredFields(*addPage(pages, Phrase{u"پنل پیامک", u"Panel", u"لوحة الرسائل"}), "smsPanel",
                    {"user", "password", "sender", "address", "namespace"});
    addStoredFields(*addPage(pages, Phrase{u"سرویس دسته‌ای", u"Batch service", u"خدمة الدفعات"}),
                    "smsBatch", {"user", "password", "sender", "company", "address", "dtd"});

    addButton(Phrase{u"ذخيره تنظيمات", u"Save", u"حفظ"}, "Ctrl+S", [this] { save(); });
    QPushButton* tests =
        addButton(Phrase{u"کنترل صحت تنظيمات", u"Test the modem", u"اختبار المودم"}, "F5", [this] { test(); });
    // The test concerns the modem alone, so its button works on page 0 only. The first tab added
    // is the current one, which is why the button may start enabled; if the modem page moves, this
    // number must move with it.
    connect(pages, &QTabWidget::currentChanged, this, [tests](int page) { tests->setEnabled(page == 0); });
    // Whether the help program exists is asked once, as the window is built.
    const QString help = mappedPath("Bin\\Sms.Exe");
    addButton(Phrase{u"راهنما", u"Help", u"مساعدة"}, "F1", [help] {
        ShellApi(help);
    })->setEnabled(QFileInfo::exists(help));
    addButton(Phrase{u"خروج", u"Close", u"إغلاق"}, "Esc", [this] { reject(); });
    // These are the fields whose typing SmsFrame::reject asks about before it closes the window.
    // The parameter line is left out because it only repeats port and baud rate.
    m_typed.watch({m_mode, m_protocol, m_port, m_baudRate, m_pin, m_centre, m_report, edt_user, edt_pass, Edt_from});
    for (const StoredField& field : std::as_const(m_stored)) m_typed.watch({field.edit});
    m_port->setFocus();
}

void TFrmSettingSMS::addModemPage(QFormLayout& page) {
    // With nothing stored yet, the page shows the defaults of ModemSettings.
    const ModemSettings now = storedModemSettings().value_or(ModemSettings());
    // Hands the field back with its own type, so that one statement both adds the row and sets the
    // member.
    const auto add = [&](const Phrase& caption, auto* field) {
        page.addRow(caption.text(), field);
        return field;
    };
    m_mode = add({u"نوع اتصال", u"Connection", u"نوع الاتصال"},
                 choice("mode", {"Physical/Virtual COM Port", "Infrared", "Bluetooth", "USB"}, now.SMSMode));
    m_protocol = add({u"پروتکل", u"Protocol", u"البروتوكول"}, choice("protocol", {atProtocol}, now.SMSProtocol));
    m_port = add({u"درگاه", u"Port", u"المنفذ"}, choice("port", portNames(), now.SMSPort));
    // A port that portNames doesn't list can still be typed. The line edit of the next statement
    // exists only once the box is editable.
    m_port->setEditable(true);
    m_port->lineEdit()->setMaxLength(40);  // port and baud rate share one stored text
    m_baudRate =
        add({u"سرعت", u"Baud rate", u"السرعة"}, choice("baudRate",
                                                       {"110", "300", "1200", "2400", "4800", "9600", "14400", "19200",
                                                        "38400", "57600", "115200", "230400", "460800", "921600"},
                                                       now.SMSBaudRate));
    QLineEdit* parameter = add({u"پارامتر", u"Parameter", u"المعامل"}, latinField("parameter", now.SMSParameter));
    // Shown for information: typedSettings builds this text itself and never reads it from here.
    parameter->setEnabled(false);
    m_pin = add({u"پین کد", u"PIN", u"رمز PIN"}, secretField("pin", now.SMSPINCode));
    m_centre = add({u"شماره مرکز پیام", u"Message centre", u"مركز الرسائل"}, latinField("centre", now.SMSCNumber));
    // The blank caption puts the hint in the column of the fields, right under the message centre.
    add({u" "}, plainLabel("", centreHint));
    m_report =
        add({u" "}, tickBox("report", Phrase{u"تائيد ارسال پيام", u"Ask for delivery reports", u"طلب تقرير التسليم"},
                            now.SMSRequestDeliveryReport));
    // Connected last, because typedSettings reads every field of the page and not just these two.
    // Choosing COM3 and 9600 makes the parameter "COM3, 9600".
    for (QComboBox* box : {m_port, m_baudRate})
        connect(box, &QComboBox::currentTextChanged, this,
                [=, this] { parameter->setText(typedSettings().SMSParameter); });
}

// The account belongs to the company, the service's address to this installation.
void TFrmSettingSMS::addProviderPage(QFormLayout& page) {
    const SmsAccount account = providerAccount();
    page.addRow(captionOf("user"), edt_user = latinField("edt_user", account.user));
    page.addRow(captionOf("password"), edt_pass = secretField("edt_pass", account.password));
    page.addRow(captionOf("sender"), Edt_from = latinField("Edt_from", account.sender));
    // Without an open DmHesab the account can't be edited, and save leaves it alone under the same
    // condition.
    for (QLineEdit* field : {edt_user, edt_pass, Edt_from}) field->setEnabled(DmHesab().isOpen());
    addStoredFields(page, "smsProvider", {"domain", "address", "namespace"});
}

// Adds a row for each key and remembers the loaded text with it, so that save can tell what was
// changed.
void TFrmSettingSMS::addStoredFields(QFormLayout& page, const QString& group, const QStringList& keys) {
    for (const QString& key : keys) {
        // The object name by which the field is found, such as "smsPanel/user".
        const QByteArray name = (group + u'/' + key).toLatin1();
        const QString value = isSecret(key) ? secretSetting(group, key) : setting(group, key);
        m_stored << StoredField{group, key, value,
                                isSecret(key) ? secretField(name.data(), value) : latinField(name.data(), value)};
        page.addRow(captionOf(key), m_stored.last().edit);
    }
}

// Reads the modem page as it stands, saved or not. Port, PIN and message centre go through
// latinDigits and lose the blanks around them.
ModemSettings TFrmSettingSMS::typedSettings() const {
    const QString port = latinDigits(m_port->currentText()).trimmed(), baudRate = m_baudRate->currentText();
    return {.SMSMode = m_mode->currentText(),
            .SMSProtocol = m_protocol->currentText(),
            .SMSPort = port,
            .SMSBaudRate = baudRate,
            .SMSParameter = port + ", " + baudRate,
            .SMSPINCode = latinDigits(m_pin->text()).trimmed(),
            .SMSCNumber = latinDigits(m_centre->text()).trimmed(),
            .SMSRequestDeliveryReport = m_report->isChecked()};
}

// The program's own device gives up the port for the moment, and reception goes on afterwards.
void TFrmSettingSMS::test() {
    const ModemSettings typed = typedSettings();
    // Asked before disconnecting, since this also decides whether there is a connection to restore
    // at the end.
    const bool borrowed = smsDevice().holds(typed.devicePort());
    if (borrowed) smsDevice().Disconnect();
    // The trial device is a temporary that is gone when this statement ends, before the program's
    // own device connects again. On a DeviceError, attempt shows the reason in the window and
    // returns false.
    const bool right = attempt([&] { SmsDevice().Connect(typed); });
    ShowInfoBox(right ? settingsRight : settingsWrong);
    if (!borrowed) return;
    try {
        // Goes back to the stored settings, as a test saves nothing; the typed ones serve only
        // when none are stored.
        smsDevice().Connect(storedModemSettings().value_or(typed));
    } catch (const DeviceError& error) {
        ShowInfoBox(error.reason());
    }
}

// Writes the modem settings whole, the account if it could be edited, and of the other values only
// the changed ones.
void TFrmSettingSMS::save() {
    saveModemSettings(typedSettings());
    if (DmHesab().isOpen())
        saveProviderAccount(
            {edt_user->text().trimmed(), edt_pass->text().trimmed(), latinDigits(Edt_from->text()).trimmed()});
    for (const StoredField& field : std::as_const(m_stored)) {
        const QString typed = field.edit->text().trimmed();
        // Compared after trimming: an untouched "abc" is skipped, while a value loaded as " abc"
        // counts as changed and is written without its blank. A field that was emptied is written
        // as empty text.
        if (typed == field.value) continue;
        if (isSecret(field.key))
            setSecretSetting(field.group, field.key, typed);
        else
            setSetting(field.group, field.key, field.key == u"sender" ? latinDigits(typed) : typed);
    }
    ShowInfoBox(saved);
    // Closes through accept, so the question about lost typing in SmsFrame::reject doesn't come
    // up.
    accept();
}
