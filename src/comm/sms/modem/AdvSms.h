// The modem driver with a queue: any number of sends, reads and deletions may be asked for at once, and the events tell
// how each went. A message is one PDU, so only its first 70 letters go out.
#pragma once

#include "comm/sms/modem/AtLine.h"

struct TSms {
    int index = 0;
    bool TextMode = false;
    QString Text = {}, PhoneNum = {}, SmsDate = {}, SmsTime = {};
    bool Delivary = false;  // ask for a delivery report
};

class TAdvSms {
public:
    TAdvSms();

    QString PortName, BaudRate, Network;  // Network: the service centre; empty for the one that the card knows
    bool AutoResive = false, AutoDelete = false;
    int MaxMemory = 16;  // places must be below it
    enum Outcome { None, Sent, Delivered, Failed } IsSendSms = None;
    QStringList ActionList;

    void OpenPort();  // may throw DeviceError; every operation opens a closed port by itself
    void ClosePort();
    bool Action() const { return m_line.isOpen(); }
    void initialPort();
    void SendSMS(const TSms& Sms);
    void ReadSMS(int index);
    void ReadAll();
    void ReadOff();  // every stored message
    bool DeleteSMS(int index);
    void DeleteAll();
    void waitFor(const std::function<bool()>& condition) { m_line.waitFor(condition); }

    std::function<void()> OnFinishSend, OnDelivery;
    std::function<void()> OnFinish;  // the queue is empty
    std::function<void(const AtReply& failure)> OnError;
    std::function<void(const TSms& message)> OnRecive;
    std::function<void(const QString& text)> OnReturn;  // what the modem says, and the lines of ActionList

private:
    void queue(const QList<AtCommand>& job, AtLine::Done succeeded = {});
    void fail(const AtReply& reply);
    void received(const AtReply& reply, int index);
    void notice(const QByteArray& line);
    void log(const QString& action);

    AtLine m_line;
};
