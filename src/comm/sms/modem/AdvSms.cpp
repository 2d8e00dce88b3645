#include "comm/sms/modem/AdvSms.h"

#include "comm/sms/codec/IncomingPdu.h"

TAdvSms::TAdvSms() {
    m_line.onNotice = [this](const QByteArray& line, const QByteArray&) { notice(line); };
    m_line.onCluster = [this](const QByteArray& cluster) {
        if (OnReturn) OnReturn(QString::fromLatin1(cluster));
    };
}

void TAdvSms::log(const QString& action) {
    ActionList << action;
    if (OnReturn) OnReturn(action);
}

void TAdvSms::OpenPort() {
    if (Action()) return;
    log("Open Port");
    m_line.open({.name = PortName, .baudRate = BaudRate.toInt()});
}

void TAdvSms::ClosePort() {
    log("Close Port");
    m_line.close();
}

void TAdvSms::initialPort() {
    queue({{"AT"}, {"AT+CMGF=1"}});
}

void TAdvSms::fail(const AtReply& reply) {
    IsSendSms = Failed;
    if (OnError) OnError(reply);
}

void TAdvSms::queue(const QList<AtCommand>& job, AtLine::Done succeeded) {
    OpenPort();
    m_line.queue(job, [this, succeeded](const AtReply& reply) {
        if (!reply.ok()) return fail(reply);
        if (succeeded) succeeded(reply);
        if (m_line.isIdle() && OnFinish) OnFinish();
    });
}

// A modem that doesn't know the setting for notices can still send, so its answer to that isn't looked at.
void TAdvSms::SendSMS(const TSms& Sms) {
    OpenPort();
    log("Send To " + Sms.PhoneNum);
    const QByteArray number = dialNumber(Sms.PhoneNum).toLatin1();
    QList<AtCommand> job;
    if (Sms.TextMode && !number.isEmpty()) job = textModeSubmit(number, Sms.Text.trimmed());
    if (!Sms.TextMode)
        for (const Pdu& pdu : singlePdu(Network, Sms.PhoneNum, Sms.Text, Sms.Delivary)) job << submitCommand(pdu);
    if (job.isEmpty()) return fail({.end = AtReply::Refused, .reason = unsendableText(Sms.PhoneNum)});

    if (Sms.TextMode) m_line.queue({{"AT+CMGF=1"}});
    m_line.queue({{Sms.TextMode ? "AT+CNMI=2,1,1,0,0" : "AT+CNMI=2,1,2,1,0"}});
    if (!Sms.TextMode) job.prepend({"AT+CMGF=0"});
    queue(job, [this](const AtReply&) {
        IsSendSms = Sent;
        if (OnFinishSend) OnFinishSend();
    });
}

void TAdvSms::ReadSMS(int index) {
    if (index >= MaxMemory) return;
    log("Read Sms" + QString::number(index));
    OpenPort();
    // Most modems refuse to read an empty place: that is no failure.
    m_line.queue({{"AT+CMGR=" + QByteArray::number(index)}}, [this, index](const AtReply& reply) {
        if (reply.down()) return fail(reply);
        received(reply, index);
        if (m_line.isIdle() && OnFinish) OnFinish();
    });
}

void TAdvSms::ReadAll() {
    for (int index = 1; index < MaxMemory; ++index) ReadSMS(index);
}

void TAdvSms::ReadOff() {
    log("Read Off Line");
    queue({{"AT+CMGF=0"}, {"AT+CMGL=4"}}, [this](const AtReply& reply) { received(reply, -1); });
}

void TAdvSms::received(const AtReply& reply, int index) {
    for (const ShortMessage& message : storedMessages(reply.lines)) {
        const int place = index < 0 ? message.location : index;
        log(QString("Recessive Sms %1 Tel %2").arg(place).arg(message.number));
        if (OnRecive) {
            OnRecive({.index = place,
                      .Text = message.text,
                      .PhoneNum = message.number,
                      .SmsDate = message.time.left(8),
                      .SmsTime = message.time.mid(9)});
        }
        if (AutoDelete) DeleteSMS(place);
    }
}

bool TAdvSms::DeleteSMS(int index) {
    if (index >= MaxMemory) return false;
    log("Delete Sms" + QString::number(index));
    queue({{"AT+CMGD=" + QByteArray::number(index)}});
    return true;
}

void TAdvSms::DeleteAll() {
    for (int index = 1; index < MaxMemory; ++index) DeleteSMS(index);
}

void TAdvSms::notice(const QByteArray& line) {
    if (line.startsWith("+CDS:")) {
        IsSendSms = Delivered;
        if (OnDelivery) OnDelivery();
    }
    if (!line.startsWith("+CMTI:") || !AutoResive || !Action()) return;
    log("Recive New Sms");
    bool isNumber = false;
    const int index = answerFields(line).value(1).toInt(&isNumber);
    if (isNumber) ReadSMS(index);
}
