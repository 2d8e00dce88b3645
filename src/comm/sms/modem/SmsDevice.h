// The modem or telephone that stays connected while the program runs: the console works on it, and what the network
// sends unasked arrives here. Operations wait for the answer and throw DeviceError with the reason of a failure.
#pragma once

#include "comm/sms/SmsChannel.h"
#include "comm/sms/SmsSettings.h"
#include "comm/sms/codec/IncomingPdu.h"
#include "comm/sms/modem/AtLine.h"

#include <QDateTime>
#include <QDeadlineTimer>

enum class DeviceInfo { Manufacturer, Model, Imei, Network, Battery, Signal, Firmware, Hardware, Time, Centre };

class SmsDevice : public QObject, public SmsChannel {
public:
    SmsDevice();

    void Connect(const ModemSettings& settings);
    void Disconnect() { m_line.close(); }
    bool isConnected() const { return m_line.isOpen(); }
    bool holds(const PortSettings& port) const;

    SendOptions options;
    int SendInterval = 1, SendRetryTimes = 1, SendTimeout = 28;  // seconds between messages; tries; seconds for one
    bool RejectIncomingCall = false, AutoDeleteNewSMS = false, AutoDeleteAllReport = false;

    SmsOutcome send(const QString& number, const QString& text) override;
    SmsOutcome SendWAPPush(const QString& number, const QString& text, const QString& url);

    QString info(DeviceInfo what);  // "" when the device doesn't tell
    QStringList folders();          // the device's storages, at most 11: "SM" is the card
    QList<ShortMessage> ReadAllSMS(const QString& folder);
    void DeleteSMS(const QString& folder, int location);
    void SetTime(const QDateTime& time);
    void SetSMSCNumber(const QString& number);
    void DialCall(const QString& number);
    void EndCall();
    void SendDTMF(const QString& digits);
    void DialUSSD(const QString& code);
    void ReplyUSSD(const QString& text) { DialUSSD(text); }
    void EndUSSD();

    // From the event loop, outside any exchange and any transaction: they may use it and open windows.
    std::function<void(const ShortMessage& message)> OnNewSMSReceived, OnNewDeliveryReport;
    std::function<void(const QString& text)> OnNewUSSD;
    std::function<void(const QString& reason)> onLost;

private:
    AtReply demand(const QList<AtCommand>& job);
    void unlockCard(const QString& pin);
    SmsOutcome submit(const QList<Pdu>& parts, const QString& number);
    void notice(const QByteArray& line, const QByteArray& data);
    void fetch(const QString& folder, int location);
    void announce(const ShortMessage& message);

    AtLine m_line;
    QDeadlineTimer m_nextSend;
};

SmsDevice& smsDevice();  // the program's one

// What a modem's last word on a message means. UnknownFate or another DeviceError when the modem is down.
SmsOutcome outcomeOf(const AtReply& reply);
