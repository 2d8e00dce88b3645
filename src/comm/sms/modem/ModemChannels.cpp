#include "comm/sms/modem/ModemChannels.h"

#include "comm/sms/modem/AdvSms.h"
#include "comm/sms/modem/SMSTools.h"
#include "comm/sms/modem/SmsDevice.h"
#include "session/Services.h"

#include <QScopedValueRollback>

namespace {

constexpr Phrase messageArrived{u"یک پیام دریافت شد:", u"A message was received:", u"وصلت رسالة:"};

class DriverChannel : public SmsChannel {
public:
    DriverChannel(const PortSettings& port, const ModemUse& use) : m_textMode(use.textMode), m_driver(m_line) {
        m_line.open(port);
        m_driver.LogData = use.log;
        m_driver.OnSMSSendFinish = [this] { m_reply = AtReply(); };
        m_driver.OnErrorSMS = [this](const AtReply& failure) { m_reply = failure; };
        m_driver.DeleteSMSAfterRead = false;  // the modem alone keeps a message that was read
        m_driver.OnReceiveSMS = [this](const QString& text) {
            m_arrived << QString(m_driver.SMSInfo.MobileNumber + "\r\n" + text).trimmed();
        };
    }

    SmsOutcome send(const QString& number, const QString& text) override {
        m_reply.reset();
        if (m_textMode)
            m_driver.SendSMS(number, text);
        else
            m_driver.SendSMSPDU(number, text);
        m_line.waitFor([this] { return m_reply && m_line.isIdle(); });
        while (!m_arrived.isEmpty()) ShowInfoBox(messageArrived.text() + "\r\n" + m_arrived.takeFirst());
        return outcomeOf(*m_reply);
    }

private:
    bool m_textMode;
    std::optional<AtReply> m_reply;
    QStringList m_arrived;
    AtLine m_line;
    TSMSTools m_driver;
};

class QueueChannel : public SmsChannel {
public:
    explicit QueueChannel(const ModemSettings& settings) {
        m_driver.PortName = settings.SMSPort;
        m_driver.BaudRate = settings.SMSBaudRate;
        m_driver.Network = settings.SMSCNumber;
        m_driver.OnFinishSend = [this] { m_reply = AtReply(); };
        m_driver.OnError = [this](const AtReply& failure) { m_reply = failure; };
        m_driver.OpenPort();
    }

    SmsOutcome send(const QString& number, const QString& text) override {
        m_reply.reset();
        m_driver.SendSMS({.Text = text, .PhoneNum = withCountry(dialNumber(number)), .Delivary = true});
        m_driver.waitFor([this] { return m_reply.has_value(); });
        return outcomeOf(*m_reply);
    }

private:
    // Puts the country's prefix before a national number.
    static QString withCountry(const QString& number) {
        constexpr int fullLength = 12;  // 98 and the ten digits of a national number
        const bool isWhole = number.startsWith("98") && number.size() == fullLength;
        if (number.isEmpty() || number.startsWith(u'+') || isWhole) return number;
        return number.startsWith("00") ? number.mid(2) : "98" + number.mid(number.startsWith(u'0'));
    }

    std::optional<AtReply> m_reply;
    TAdvSms m_driver;
};

class ConnectedChannel : public SmsChannel {
public:
    SmsOutcome send(const QString& number, const QString& text) override {
        const SendOptions plain{.RequestDeliveryReport = smsDevice().options.RequestDeliveryReport};
        // Options chosen in the console don't count here.
        const QScopedValueRollback options(smsDevice().options, plain);
        return smsDevice().send(number, text);
    }
};

}  // namespace

std::unique_ptr<SmsChannel> modemChannel(const PortSettings& port, const ModemUse& use) {
    if (smsDevice().holds(port)) return std::make_unique<ConnectedChannel>();
    return std::make_unique<DriverChannel>(port, use);
}

std::unique_ptr<SmsChannel> queuedModemChannel(const ModemSettings& settings) {
    if (smsDevice().holds(settings.port())) return std::make_unique<ConnectedChannel>();
    return std::make_unique<QueueChannel>(settings);
}
