// The operations of the SMS provider's web service. Its address, namespace and domain are the settings of the group
// "smsProvider". Each operation throws DeviceError for a fault, an unreadable answer, or none.
#pragma once

#include "comm/sms/WebSenders.h"
#include "comm/web/Soap.h"

#include <QDateTime>

enum class PeriodType { Once, Daily, Weekly, Monthly, Yearly, Custom };

struct MessagesBL {  // a message as the provider keeps it
    qint64 MsgID = 0;
    int UserID = 0, LinkID = 0, NumberID = 0;
    double Tariff = 0;
    int MsgType = 0;
    QString Body, Udh;
    QDateTime SendDate;
    QString Sender, Receiver;
    int FirstLocation = 0, CurrentLocation = 0, Parts = 0;
    bool IsFlash = false, IsRead = false, IsUnicode = false;
    double Credit = 0;
    int Module = 0, RecCount = 0, RecFailed = 0, RecSuccess = 0;
    bool IsMoneyBack = false;
};

class SendSoap {
public:
    explicit SendSoap(SmsAccount account);  // DeviceError when the service has no address

    QString sendSMS(const QString& to, const QString& text, SmsShow show) const;  // a code of GetSmsSendResultText
    QString getCredit() const;            // how many messages are left, in the provider's words
    int GetDelivery(qint64 recId) const;  // recId: the code of a message that was sent
    int GetInboxCount(bool isRead) const;
    QList<MessagesBL> getMessages(int location, const QString& from, int index, int count) const;
    int ScheduleSms(const QString& to, const QString& text, SmsShow show, const QDateTime& when,
                    PeriodType period) const;

    const QUrl& address() const { return m_address; }

private:
    SoapCall operation(const QString& name, const SoapValues& parameters) const;
    SoapValues login() const;

    SmsAccount m_account;
    QUrl m_address;
};
