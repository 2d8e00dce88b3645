#include "comm/sms/modem/SmsDevice.h"

#include "comm/UnknownFate.h"
#include "comm/Waiting.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QCoreApplication>
#include <QRegularExpression>

namespace {

constexpr Phrase onlyAt{u"فقط پروتکل AT Command پشتیبانی می‌شود.",
                        u"Only the protocol AT Command is supported.", u"البروتوكول المدعوم الوحيد هو AT Command."};
constexpr Phrase cardLocked{u"سیم‌کارت قفل است: %1", u"The SIM card is locked: %1",
                            u"بطاقة SIM مقفلة: %1"};
constexpr Phrase badDigits{u"شماره یا کد وارد شده صحیح نیست.", u"The number or code is not valid.",
                           u"الرقم أو الرمز غير صحيح."};

constexpr int mostFolders = 11;
const AtCommand pduMode{"AT+CMGF=0"};

AtCommand chooseFolder(const QString& folder) {
    return {"AT+CPMS=" + quotedValue(folder)};
}

QList<AtCommand> deletion(const QString& folder, int location) {
    return {chooseFolder(folder), {"AT+CMGD=" + QByteArray::number(location)}};
}

QByteArray checkedNumber(const QString& typed) {
    const QString number = dialNumber(typed);
    if (number.isEmpty()) throw DeviceError(badDigits);
    return number.toLatin1();
}

}  // namespace

SmsDevice& smsDevice() {
    static QPointer<SmsDevice> device;
    if (!device) (device = new SmsDevice)->setParent(QCoreApplication::instance());
    return *device;
}

SmsDevice::SmsDevice() {
    m_line.onNotice = [this](const QByteArray& line, const QByteArray& data) { notice(line, data); };
    m_line.onLost = [this](const QString& reason) {
        if (onLost) onLost(reason);
    };
}

AtReply SmsDevice::demand(const QList<AtCommand>& job) {
    const AtReply reply = m_line.run(job);
    if (!reply.ok()) throw DeviceError(reply.reason);
    return reply;
}

void SmsDevice::Connect(const ModemSettings& settings) {
    if (!settings.SMSProtocol.isEmpty() && settings.SMSProtocol != atProtocol) throw DeviceError(onlyAt);
    m_line.open(settings.devicePort());
    try {
        demand({{"AT"}});
        unlockCard(settings.SMSPINCode);
        demand({pduMode});
    } catch (const DeviceError&) {
        Disconnect();
        throw;
    }
    m_line.run({{"AT+CNMI=2,1,0,1,0"}});  // a modem that can't announce messages can still send: no error
    options.RequestDeliveryReport = settings.SMSRequestDeliveryReport;
}

// One try only: three wrong codes block the card.
void SmsDevice::unlockCard(const QString& pin) {
    const QByteArray state = answerFields(m_line.run({{"AT+CPIN?"}}).line("+CPIN:")).first();
    if (state.isEmpty() || state == "READY") return;
    if (state != "SIM PIN" || pin.isEmpty()) throw DeviceError(cardLocked.text().arg(QString::fromLatin1(state)));
    demand({{"AT+CPIN=" + quotedValue(pin)}});
}

SmsOutcome SmsDevice::send(const QString& number, const QString& text) {
    return submit(textPdus(number, text, options), number);
}

SmsOutcome SmsDevice::SendWAPPush(const QString& number, const QString& text, const QString& url) {
    return submit(wapPushPdus(number, text, url, options), number);
}

SmsOutcome SmsDevice::submit(const QList<Pdu>& parts, const QString& number) {
    if (parts.isEmpty()) return {false, unsendableText(number)};
    waitMilliseconds(int(std::min<qint64>(m_nextSend.remainingTime(), SendInterval * 1000)));
    AtReply reply;
    bool anyLeft = false;
    for (const Pdu& part : parts) {
        AtCommand command = submitCommand(part);
        command.networkWaitMs = SendTimeout * 1000;
        int tries = 0;
        do reply = m_line.run({command});
        while (reply.end == AtReply::Refused && ++tries < SendRetryTimes);
        if (!reply.ok()) break;
        anyLeft = true;
    }
    m_nextSend.setRemainingTime(SendInterval * 1000);
    if (!reply.ok() && anyLeft) reply.inDoubt = true;
    return outcomeOf(reply);
}

SmsOutcome outcomeOf(const AtReply& reply) {
    if (reply.down() && reply.inDoubt) throw UnknownFate(reply.reason);
    if (reply.down()) throw DeviceError(reply.reason);
    return {reply.ok(), reply.reason, reply.inDoubt};
}

QString SmsDevice::info(DeviceInfo what) {
    struct Question {
        const char* command;
        int field;  // number of the answer's field; -1: the whole answer
    };
    constexpr Question questions[] = {{"AT+CGMI", -1}, {"AT+CGMM", -1}, {"AT+CGSN", -1}, {"AT+COPS?", 2},
                                      {"AT+CBC", 1},   {"AT+CSQ", 0},   {"AT+CGMR", -1}, {"ATI", -1},
                                      {"AT+CCLK?", 0}, {"AT+CSCA?", 0}};
    const Question& question = questions[size_t(what)];
    const AtReply reply = m_line.run({{question.command}});
    if (reply.down()) throw DeviceError(reply.reason);
    const QByteArray answer = reply.lines.join(' ');
    if (question.field < 0 && !answer.startsWith('+')) return QString::fromLatin1(answer);
    return QString::fromLatin1(answerFields(answer).value(std::max(0, question.field)));
}

QStringList SmsDevice::folders() {
    const AtReply reply = m_line.run({{"AT+CPMS=?"}});
    if (reply.down()) throw DeviceError(reply.reason);
    QByteArray readable = reply.line("+CPMS:");  // the first bracket names those that can be read
    readable = readable.left(readable.indexOf(')')).replace('(', "");
    QStringList names;
    for (const QByteArray& name : answerFields(readable)) {
        if (name.isEmpty() || names.size() == mostFolders) break;
        names << QString::fromLatin1(name).trimmed();
    }
    return names;
}

QList<ShortMessage> SmsDevice::ReadAllSMS(const QString& folder) {
    const AtReply reply = m_line.run({chooseFolder(folder), {"AT+CMGL=4", {}, SendTimeout * 1000}});
    if (reply.down()) throw DeviceError(reply.reason);
    return storedMessages(reply.lines);  // some refuse to list an empty storage
}

void SmsDevice::DeleteSMS(const QString& folder, int location) {
    demand(deletion(folder, location));
}

void SmsDevice::SetTime(const QDateTime& time) {
    if (!time.isValid()) throw DeviceError(badDigits);
    const QString quarters = QString::asprintf("%+03d", time.offsetFromUtc() / 900);
    demand({{"AT+CCLK=" + quotedValue(time.toString(u"yy/MM/dd,HH:mm:ss") + quarters)}});
}

void SmsDevice::SetSMSCNumber(const QString& number) {
    demand({{"AT+CSCA=\"" + checkedNumber(number) + '"'}});
}

void SmsDevice::DialCall(const QString& number) {
    demand({{"ATD" + checkedNumber(number) + ';', {}, SendTimeout * 1000}});
}

void SmsDevice::EndCall() {
    demand({{"ATH"}});
}

void SmsDevice::SendDTMF(const QString& digits) {
    static const QRegularExpression tones("^[0-9*#A-D]+$");
    const QString keys = latinDigits(digits).trimmed().toUpper();
    if (!tones.match(keys).hasMatch()) throw DeviceError(badDigits);
    QList<AtCommand> job;
    for (const QChar key : keys) job << AtCommand{QByteArray("AT+VTS=") + key.toLatin1()};
    demand(job);
}

void SmsDevice::DialUSSD(const QString& code) {
    demand({{"AT+CUSD=1," + quotedValue(code) + ",15", {}, SendTimeout * 1000}});
}

void SmsDevice::EndUSSD() {
    m_line.queue({{"AT+CUSD=2"}});  // refused if the network has ended the session already
}

void SmsDevice::notice(const QByteArray& line, const QByteArray& data) {
    const QList<QByteArray> fields = answerFields(line);
    if (line == "RING" && RejectIncomingCall) m_line.queue({{"ATH"}});
    if (line.startsWith("+CMTI:") || line.startsWith("+CDSI:"))
        fetch(QString::fromLatin1(fields.first()), fields.value(1).toInt());
    if (const auto message = DecodePUD(data)) whenNotWriting(this, [this, message] { announce(*message); });
    if (line.startsWith("+CUSD:") && fields.size() > 1) {
        whenNotWriting(this, [this, text = ussdText(line)] {
            if (OnNewUSSD) OnNewUSSD(text);
        });
    }
}

// The message leaves the device only after its event went well.
void SmsDevice::fetch(const QString& folder, int location) {
    m_line.queue({chooseFolder(folder), {"AT+CMGR=" + QByteArray::number(location)}}, [=, this](const AtReply& reply) {
        for (const ShortMessage& message : storedMessages(reply.lines)) {
            whenNotWriting(this, [=, this] {
                announce(message);
                if (message.isReport ? AutoDeleteAllReport : AutoDeleteNewSMS) m_line.queue(deletion(folder, location));
            });
        }
    });
}

void SmsDevice::announce(const ShortMessage& message) {
    if (const auto event = message.isReport ? OnNewDeliveryReport : OnNewSMSReceived) event(message);
}

bool SmsDevice::holds(const PortSettings& port) const {
    return isConnected() && portDevice(port.name) == portDevice(m_line.settings().name);
}
