#include "comm/sms/modem/AtLine.h"

#include "comm/Waiting.h"
#include "session/SettingsFile.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QDeadlineTimer>
#include <QRegularExpression>

namespace {

constexpr Phrase refused{u"دستگاه نپذیرفت: %1", u"The device refused: %1", u"رفض الجهاز: %1"};
constexpr Phrase notConnected{u"ارتباط قطع می باشد", u"Not connected", u"الاتصال مقطوع"};
constexpr Phrase givenUp{u"انتظار برای دستگاه متوقف شد.", u"Waiting for the device was given up.",
                         u"تم إيقاف انتظار الجهاز."};
constexpr Phrase fateUnknown{u"ممکن است آخرین پیام ارسال شده باشد.",
                             u"The last message may have been sent all the same.", u"ربما أرسلت الرسالة الأخيرة."};
constexpr Phrase badNumber{u"شماره گیرنده صحیح نمی باشد", u"The recipient's number is not valid",
                           u"رقم المستلم غير صحيح"};
constexpr Phrase badText{u"متن پیام خالی است یا به این شکل ارسال نمی‌شود",
                         u"The text is empty or can't be sent this way", u"النص فارغ أو لا يمكن إرساله بهذه الطريقة"};

constexpr char controlZ = 26, escapeKey = 27;
constexpr qsizetype longestLine = 4096;
constexpr int networkFactor = 12;  // a message may take a minute where the modem itself takes five seconds

bool startsWithAny(const QByteArray& line, std::initializer_list<const char*> starts) {
    return std::ranges::any_of(starts, [&](const char* start) { return line.startsWith(start); });
}

bool isRefusal(const QByteArray& line) {
    return line == "ERROR" || startsWithAny(line, {"+CMS ERROR", "+CME ERROR"});
}

bool isFailedCall(const QByteArray& line) {
    return startsWithAny(line, {"NO CARRIER", "BUSY", "NO ANSWER", "NO DIALTONE"});
}

}  // namespace

AtCommand submitCommand(const Pdu& pdu) {
    return {"AT+CMGS=" + QByteArray::number(pdu.length), pdu.hex};
}

QList<AtCommand> textModeSubmit(const QByteArray& address, const QString& text) {
    static const QRegularExpression plain("^[\\x20-\\x7E\\r\\n]+$");  // no key that would end the message early
    if (!plain.match(text).hasMatch()) return {};
    return {{"AT+CMGS=" + address, text.toLatin1()}};
}

QByteArray quotedValue(const QString& value) {
    static const QRegularExpression unsafe("[^\\x20-\\x7E]|[\"\\\\]");
    return '"' + latinDigits(value).trimmed().remove(unsafe).toLatin1() + '"';
}

QByteArray AtReply::line(const char* start) const {
    const auto found = std::ranges::find_if(lines, [&](const QByteArray& line) { return line.startsWith(start); });
    return found == lines.end() ? QByteArray() : *found;
}

AtLine::AtLine() {
    m_port.onReceived = [this](const QByteArray& cluster) { receive(cluster); };
    m_port.onLost = [this](const QString& reason) {
        const bool unnoticed = isIdle();
        endAll(AtReply::Lost, reason);
        if (unnoticed && onLost) onLost(reason);
    };
    m_timeLimit.setSingleShot(true);
    m_timeLimit.callOnTimeout([this] { giveUp(AtReply::Silent, silentDeviceText(settings().name)); });
}

void AtLine::open(const PortSettings& settings) {
    close();
    m_waitMs = std::max(1, setting("Sms", "answerMilliseconds", "5000").toInt());
    m_port.open(settings);
}

void AtLine::close() {
    m_port.close();
    endAll(AtReply::Lost, notConnected);
}

void AtLine::queue(const QList<AtCommand>& job, Done done) {
    if (!isOpen()) {
        if (done) done({.end = AtReply::Lost, .reason = notConnected});
        return;
    }
    m_jobs.push_back({job, std::move(done)});
    start();
}

AtReply AtLine::run(const QList<AtCommand>& job) {
    const auto result = std::make_shared<std::optional<AtReply>>();
    queue(job, [result](const AtReply& reply) { *result = reply; });
    waitFor([&] { return result->has_value(); });
    return **result;
}

void AtLine::waitFor(const std::function<bool()>& condition) {
    if (!waitUntil(condition)) giveUp(AtReply::Lost, givenUp);
}

// A modem left at its prompt would take the next commands for the message.
void AtLine::giveUp(AtReply::End end, const QString& reason) {
    if (!m_jobs.empty() && !m_jobs.front().commands.first().data.isEmpty()) m_port.send(QByteArray(1, escapeKey));
    endAll(end, reason);
}

bool AtLine::awaitsPrompt() const {
    return m_timeLimit.isActive() && !m_dataWentOut && !m_jobs.front().commands.first().data.isEmpty();
}

void AtLine::start() {
    if (m_jobs.empty() || m_timeLimit.isActive()) return;
    const AtCommand& command = m_jobs.front().commands.first();
    m_reply = {};
    m_dataWentOut = false;
    m_echo = {command.text};
    m_port.send(command.text + '\r');
    m_timeLimit.start(command.data.isEmpty() ? std::max(m_waitMs, command.networkWaitMs) : m_waitMs);
}

void AtLine::receive(const QByteArray& cluster) {
    if (onCluster) onCluster(cluster);
    for (const char letter : cluster) {
        if (letter == '\r' || letter == '\n') {
            const QByteArray line = std::exchange(m_received, {}).trimmed();
            if (!line.isEmpty()) takeLine(line);
        } else if (m_received.size() < longestLine) {
            m_received += letter;
        }
    }
    if (m_received.trimmed() == ">") sendData();
}

void AtLine::sendData() {
    if (!awaitsPrompt()) return;
    const AtCommand& command = m_jobs.front().commands.first();
    m_received.clear();
    m_dataWentOut = true;
    m_echo = QByteArray(command.data).replace('\r', '\n').split('\n');
    for (QByteArray& line : m_echo) line = line.trimmed();
    m_port.send(command.data + controlZ);
    m_timeLimit.start(command.networkWaitMs > 0 ? command.networkWaitMs : m_waitMs * networkFactor);
}

// Echoes are left out, so that a message "OK" or "ERROR" isn't taken for the modem's own word.
bool AtLine::isEcho(const QByteArray& line) {
    QByteArray bare = QByteArray(line).replace(controlZ, "");
    if (bare.startsWith('>') && !m_echo.contains(bare)) bare.remove(0, 1);
    return m_echo.removeOne(bare.trimmed());
}

void AtLine::takeLine(const QByteArray& line) {
    const bool underWay = m_timeLimit.isActive();
    if (underWay && m_openNotice.isEmpty() && isEcho(line)) return;
    const QByteArray before = underWay ? m_reply.lines.value(m_reply.lines.size() - 1) : QByteArray();
    const bool isMessageText = before.startsWith("+CMGR: \"");
    if ((!isMessageText && takeNotice(line)) || !underWay) return;
    if (awaitsPrompt() && line != ">" && !isRefusal(line)) return;  // the late answer to what was given up
    const bool dials = m_jobs.front().commands.first().text.startsWith("ATD");
    if (!isMessageText && (line == "OK" || isRefusal(line) || (dials && isFailedCall(line))))
        endCommand(line);
    else if (line == ">")
        sendData();
    else
        m_reply.lines << line;
}

// A report's PDU stands on the next line, and a text of the network goes on until its quote closes.
bool AtLine::takeNotice(const QByteArray& line) {
    QByteArray notice = std::exchange(m_openNotice, {}), data;
    if (notice.startsWith("+CUSD:"))
        notice += '\n' + line;
    else if (!notice.isEmpty() && line != "OK" && !isRefusal(line))
        data = line;
    else if (startsWithAny(line, {"+CMTI:", "+CDSI:", "+CDS:", "+CMT:", "+CUSD:", "RING"}))
        notice = line;
    else
        return false;
    const bool awaitsPdu = data.isEmpty() && startsWithAny(notice, {"+CDS:", "+CMT:"}) && notice.count(',') < 2;
    const bool awaitsQuote = notice.startsWith("+CUSD:") && notice.count('"') == 1 && notice.size() < longestLine;
    if (awaitsPdu || awaitsQuote)
        m_openNotice = notice;
    else if (onNotice)
        onNotice(notice, data);
    return true;
}

void AtLine::endCommand(const QByteArray& lastWord) {
    m_timeLimit.stop();
    Job& job = m_jobs.front();
    const bool unconfirmed = !job.commands.takeFirst().data.isEmpty() && m_reply.line("+CMGS:").isEmpty();
    if (lastWord != "OK") {
        m_reply.end = AtReply::Refused;
        m_reply.reason = refused.text().arg(QString::fromLatin1(lastWord));
    } else if (unconfirmed) {
        m_reply.end = AtReply::Unconfirmed;
        m_reply.inDoubt = true;
        m_reply.reason = fateUnknown;
    }
    if (!m_reply.ok() || job.commands.isEmpty()) {
        const Done done = std::move(job.done);
        m_jobs.pop_front();
        if (done) done(AtReply(m_reply));
    }
    start();
}

void AtLine::endAll(AtReply::End end, const QString& reason) {
    m_timeLimit.stop();
    m_received.clear();
    m_openNotice.clear();
    m_reply = {};
    AtReply reply{.end = end, .inDoubt = std::exchange(m_dataWentOut, false)};
    for (const Job& job : std::exchange(m_jobs, {})) {
        reply.reason = reply.inDoubt ? reason + u' ' + fateUnknown.text() : reason;
        if (job.done) job.done(reply);
        reply.inDoubt = false;
    }
}

void waitMilliseconds(int milliseconds) {
    const QDeadlineTimer deadline(std::max(0, milliseconds));
    if (!waitUntil([&] { return deadline.hasExpired(); })) throw DeviceError(givenUp);
}

QString unsendableText(const QString& number) {
    return dialNumber(number).isEmpty() ? badNumber : badText;
}
