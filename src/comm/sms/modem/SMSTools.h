// The modem driver that sends one message at a time, long ones in parts, and tells how it went. It reads what the modem
// announces, and offers to search the ports for a modem that doesn't answer. Every send ends in exactly one event.
#pragma once

#include "comm/sms/modem/AtLine.h"

struct TSMSInfo {
    QString MobileNumber, Text;
};

class TSMSTools {
public:
    explicit TSMSTools(AtLine& line);  // open, and not owned
    ~TSMSTools();

    void Start();
    void SendSMS(const QString& TelNo, const QString& Msg);  // text mode: Latin letters only
    void SendSMSPDU(const QString& TelNo, const QString& MsgText);
    void SendReadSMS(int index);
    void DeleteSMS(int index);
    void DeleteAllSMS();                         // places 1 to 15
    void SendCharge(const QString& ChargeCode);  // the balance arrives as "Charge=…,Date=…" in OnReceiveSMS

    TSMSInfo SMSInfo;                     // the message read last
    TDeviceType DeviceType = dtGSMModem;  // a telephone keeps its messages to itself
    bool DeleteSMSAfterRead = true;

    std::function<void(const QString& text)> LogData;
    std::function<void()> OnSMSSendFinish;
    std::function<void(const AtReply& failure)> OnErrorSMS;  // refused three times, or the modem is down
    std::function<void(const QString& Msg)> OnReceiveSMS;
    std::function<void(int SMSIndex)> OnDeleteAllSMS;  // the next place

private:
    void send(const QByteArray& mode, const QList<AtCommand>& parts, const QString& number);
    void sendPart(bool setsMode);
    void partAnswered(const AtReply& reply);
    bool searchPort();
    void deleteFrom(int index);
    void notice(const QByteArray& line);
    void log(const QString& text) const;

    AtLine& m_line;
    QByteArray m_mode;
    QList<AtCommand> m_parts;  // parts that are still to go out
    int m_errors = 0;
    int m_searchedPort = 0;  // not 0 during a search
    bool m_modemAnswered = false, m_awaitsBalance = false;
};

QString balanceReport(const QString& networkText);
