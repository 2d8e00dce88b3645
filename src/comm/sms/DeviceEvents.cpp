#include "comm/sms/DeviceEvents.h"

#include "catalog/OwnQueries.h"
#include "comm/Waiting.h"
#include "comm/sms/modem/SmsDevice.h"
#include "comm/sms/windows/UssdWindow.h"
#include "session/Services.h"
#include "session/SettingsFile.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QPointer>
#include <QScopeGuard>

namespace {

constexpr Phrase connected{u"ارتباط برقرار گردید", u"Connected", u"تم الاتصال"};
constexpr Phrase disconnected{u"ارتباط قطع گردید", u"Disconnected", u"تم قطع الاتصال"};
constexpr Phrase notConnected{
    u"خطا در برقراری ارتباط با سخت افزار ارسال پیام کوتاه. لطفاً سخت افزار را کنترل و نرم افزار را مجدداً اجرا نمائید.",
    u"The SMS device could not be connected. Check the device and start the program again.",
    u"تعذر الاتصال بجهاز الرسائل. تحقق من الجهاز وأعد تشغيل البرنامج."};
constexpr Phrase delivered{u"پيام توسط مخاطب مورد نظر دريافت گرديد", u"The message was delivered to ",
                           u"تم تسليم الرسالة إلى "};
constexpr Phrase notDelivered{u"پيام توسط مخاطب مورد نظر دريافت نگرديد", u"The message was not delivered to ",
                              u"لم يتم تسليم الرسالة إلى "};
constexpr Phrase newMessage{u" دريافت پيام جديد از ", u"New message from ", u"رسالة جديدة من "};

bool SmsReceiveEnabled = false;
QPointer<QWidget> ussdAsker;  // until the network has answered

void showDeliveryReport(const ShortMessage& report) {
    const bool arrived = report.deliveryStatus == 1 || report.deliveryStatus == 2;
    const QString recipient = report.number + "  " + report.time;
    arrived ? ShowAlert(delivered.text() + recipient) : ShowAlertErr(notDelivered.text() + recipient);
}

void storeAnswer(const ShortMessage& message) {
    if (!SmsReceiveEnabled) return;
    ShowAlert(newMessage.text() + message.number);
    TZyQuery query = companyQuery();
    const bool asked = query.ExecSQL("Select Top 1 id,question From SMS_soalat Order By id Desc") > 0;
    query.RunSQL(sql("Insert Into SMS_pasokh(id,number,soal,pasokh,Tarikh,Zaman) Values(%c,%u,%u,%u,%s,%s)",
                     asked ? QString::number(query.integer(u"id")) : QString("NULL"), message.number.left(50),
                     query.text(u"question"), QString(message.text).remove(QChar()),
                     DateToCalendarText(QDate::currentDate()), message.time));
}

// Looks for a modem whose cable was pulled out. Nobody waits for its answer, and it gets its PIN only once, since three
// wrong PINs block the card.
class LostModem : public QObject {
public:
    LostModem() : QObject(qApp) {
        m_again.callOnTimeout([this] { look(); });
    }
    // The modem may take this long to answer.
    void lookFor() { m_again.start(setting("Sms", "answerMilliseconds", "5000").toInt() + 1000); }

private:
    void look() {
        if (!SmsReceiveEnabled || smsDevice().isConnected()) return m_again.stop();
        try {
            m_line.open(storedModemSettings().value_or(ModemSettings()).devicePort());
        } catch (const DeviceError&) {
            return;  // the user knows; the timer goes on
        }
        m_line.queue({{"AT"}}, [this](const AtReply& reply) {
            if (!reply.ok()) return;
            m_again.stop();
            whenNotWriting(this, [this] { connectAgain(); });
        });
    }
    void connectAgain() {
        m_line.close();
        try {
            smsDevice().Connect(storedModemSettings().value_or(ModemSettings()));
            ShowAlert(connected);
        } catch (const DeviceError& error) {
            ShowAlertErr(error.reason());
        }
    }

    AtLine m_line;
    QTimer m_again;
};

void lookForModem() {
    static const QPointer<LostModem> modem = new LostModem;
    if (SmsReceiveEnabled) modem->lookFor();
}

bool isInFront(const QWidget* window) {
    const QWidget* modal = QApplication::activeModalWidget();
    return window && window->isVisible() && (!modal || modal == window);
}

// The network's next question waits until the user is through with this one. What nobody waits for, advertisements
// mostly, must not take the keyboard: the next scan at the till would be the answer.
void answerNetwork(const QString& text) {
    static QStringList waiting;
    const QPointer<QWidget> asker = std::exchange(ussdAsker, nullptr);
    if (waiting.isEmpty() && !isInFront(asker)) {
        smsDevice().EndUSSD();
        return ShowAlert(text);
    }
    waiting << text;
    if (waiting.size() > 1) return;
    const auto done = qScopeGuard([] { waiting.clear(); });
    for (; !waiting.isEmpty(); waiting.removeFirst()) {
        const QString question = waiting.first(), reply = askUssdReply(question);
        if (reply.isEmpty()) {
            smsDevice().EndUSSD();
        } else {
            ussdAsker = asker;
            smsDevice().ReplyUSSD(reply);
        }
        ShowInfoBox(question);
    }
}

}  // namespace

bool connectSmsDevice() {
    SmsDevice& device = smsDevice();
    if (device.isConnected()) return true;
    device.OnNewDeliveryReport = showDeliveryReport;
    device.OnNewSMSReceived = storeAnswer;
    device.OnNewUSSD = answerNetwork;
    device.onLost = [](const QString& reason) {
        ShowAlertErr(reason);
        lookForModem();
    };
    try {
        device.Connect(storedModemSettings().value_or(ModemSettings()));
    } catch (const DeviceError& error) {
        ShowInfoBox(notConnected.text() + u'\n' + error.reason());
        return false;
    }
    ShowAlert(connected);
    return true;
}

void disconnectSmsDevice() {
    smsDevice().Disconnect();
    ShowAlert(disconnected);
}

void setSmsReception(bool enabled) {
    SmsReceiveEnabled = enabled;
    if (enabled) connectSmsDevice();
}

void dialUssd(const QString& code) {
    ussdAsker = QApplication::activeWindow();
    smsDevice().DialUSSD(code);
}
