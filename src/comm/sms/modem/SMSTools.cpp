#include "comm/sms/modem/SMSTools.h"

#include "comm/sms/codec/IncomingPdu.h"
#include "session/Services.h"

#include <QRegularExpression>

namespace {

constexpr Phrase searchTitle{u"خطا:", u"Error:", u"خطأ:"};
constexpr Phrase searchQuestion{
    u"\u2066باز نشد GSM پورت \u2069\r\n"
    u"راه حل:مودم خود را از سیستم قطع و مجددا وصل نمایید و دوباره برنامه را اجرا کنید\r\n"
    u"یا اجازه دهید خود برنامه شماره پورت را پیدا کند\r\nآیا مایل هستید برنامه شماره پورت را پیدا کند؟",
    u"The GSM modem does not answer.\r\nUnplug it, plug it in again and retry, or let the program look for its "
    u"port.\r\nShall the program look for the port?",
    u"مودم GSM لا يستجيب.\r\nافصله وأعد توصيله ثم حاول مجددا، أو دع البرنامج يبحث عن منفذه.\r\nهل يبحث البرنامج عن المنفذ؟"};

constexpr int mostErrors = 3, lastPort = 255, lastPlace = 15;

AtCommand deleteCommand(int index) {
    return {"AT+CMGD=" + QByteArray::number(index)};
}

}  // namespace

TSMSTools::TSMSTools(AtLine& line) : m_line(line) {
    line.onCluster = [this](const QByteArray& cluster) { log(QString::fromLatin1(cluster)); };
    line.onNotice = [this](const QByteArray& text, const QByteArray&) { notice(text); };
}

TSMSTools::~TSMSTools() {
    OnErrorSMS = nullptr;
    OnReceiveSMS = nullptr;
    m_line.onCluster = nullptr;
    m_line.onNotice = nullptr;
    m_line.close();  // waiting jobs would call this object after its end
}

void TSMSTools::log(const QString& text) const {
    if (LogData) LogData(text);
}

// Prepares the modem. If messages wait behind this command, their sending reports a dead modem.
void TSMSTools::Start() {
    m_line.queue({{"AT+CMGF=1"}}, [this](const AtReply& reply) {
        if (reply.down() && m_parts.isEmpty() && OnErrorSMS) OnErrorSMS(reply);
    });
}

void TSMSTools::SendSMS(const QString& TelNo, const QString& Msg) {
    const QByteArray number = dialNumber(TelNo).toLatin1();
    send("AT+CMGF=1", number.isEmpty() ? QList<AtCommand>() : textModeSubmit('"' + number + '"', Msg), TelNo);
}

void TSMSTools::SendSMSPDU(const QString& TelNo, const QString& MsgText) {
    QList<AtCommand> parts;
    for (const Pdu& pdu : BuildPduParts(TelNo, MsgText)) parts << submitCommand(pdu);
    send("AT+CMGF=0", parts, TelNo);
}

void TSMSTools::send(const QByteArray& mode, const QList<AtCommand>& parts, const QString& number) {
    m_mode = mode;
    m_parts = parts;
    m_errors = m_searchedPort = 0;
    m_modemAnswered = false;
    if (!parts.isEmpty()) return sendPart(true);
    if (OnErrorSMS) OnErrorSMS({.end = AtReply::Refused, .reason = unsendableText(number)});
}

void TSMSTools::sendPart(bool setsMode) {
    QList<AtCommand> job{m_parts.first()};
    if (setsMode) job.prepend({m_mode});
    m_line.queue(job, [this](const AtReply& reply) { partAnswered(reply); });
}

void TSMSTools::partAnswered(const AtReply& reply) {
    if (reply.ok()) {
        m_modemAnswered = true;
        m_errors = 0;
        m_parts.removeFirst();
        if (!m_parts.isEmpty()) return sendPart(false);
        if (OnSMSSendFinish) OnSMSSendFinish();
        return;
    }
    if (reply.end == AtReply::Refused && ++m_errors < mostErrors) return sendPart(true);
    AtReply failure = reply;
    failure.inDoubt = reply.inDoubt || m_modemAnswered;  // another try would send the first parts twice
    if (reply.end == AtReply::Silent && !failure.inDoubt && searchPort()) return sendPart(true);
    m_parts.clear();
    if (OnErrorSMS) OnErrorSMS(failure);
}

// True when the next port that opens is open.
bool TSMSTools::searchPort() {
    if (m_searchedPort == 0 && !confirmUsual(searchQuestion, searchTitle, BoxIcon::Warning)) return false;
    PortSettings settings = m_line.settings();
    while (++m_searchedPort <= lastPort) {
        settings.name = "COM" + QString::number(m_searchedPort);
        try {
            m_line.open(settings);
            log("\nTest " + settings.name + " is Active\n");
            return true;
        } catch (const DeviceError&) {
            log("\nTest " + settings.name + " is not Active");
        }
    }
    return false;
}

void TSMSTools::SendReadSMS(int index) {
    m_line.queue({{"AT+CMGR=" + QByteArray::number(index)}}, [this, index](const AtReply& reply) {
        const ShortMessage message = storedMessages(reply.lines).value(0);
        SMSInfo = {message.number, message.text};
        if (!message.text.isEmpty() && DeleteSMSAfterRead) DeleteSMS(index);
        if (OnReceiveSMS) OnReceiveSMS(message.text.isEmpty() ? QString("Error on Receive SMS") : message.text);
    });
}

void TSMSTools::DeleteSMS(int index) {
    m_line.queue({deleteCommand(index)});
}

void TSMSTools::DeleteAllSMS() {
    m_errors = 0;
    deleteFrom(1);
}

void TSMSTools::deleteFrom(int index) {
    m_line.queue({deleteCommand(index)}, [this, index](const AtReply& reply) {
        if (reply.end == AtReply::Refused && ++m_errors < mostErrors) return deleteFrom(index);
        if (!reply.ok()) return OnErrorSMS ? OnErrorSMS(reply) : void();
        m_errors = 0;
        if (index < lastPlace) deleteFrom(index + 1);
        if (OnDeleteAllSMS) OnDeleteAllSMS(index + 1);
    });
}

void TSMSTools::SendCharge(const QString& ChargeCode) {
    m_awaitsBalance = true;
    m_line.queue({{"AT+CUSD=1," + quotedValue(ChargeCode)}}, [this](const AtReply& reply) {
        if (!reply.ok() && OnErrorSMS) OnErrorSMS(reply);
    });
}

void TSMSTools::notice(const QByteArray& line) {
    if (line.startsWith("+CUSD:") && std::exchange(m_awaitsBalance, false)) {
        SMSInfo.MobileNumber.clear();
        if (OnReceiveSMS) OnReceiveSMS(balanceReport(ussdText(line)));
    }
    if (!line.startsWith("+CMTI:") || DeviceType != dtGSMModem) return;
    const QList<QByteArray> fields = answerFields(line);
    bool isNumber = false;
    const int index = fields.value(1).toInt(&isNumber);
    if (isNumber && index >= 0 && fields.first().size() == 2) SendReadSMS(index);
}

QString balanceReport(const QString& networkText) {
    static const QRegularExpression amount("(\\S*) Rial"), date("(?<![0-9])1[34][0-9]{2}[/.-]\\S*");
    return "Charge=" + amount.match(networkText).captured(1) + ",Date=" + date.match(networkText).captured();
}
