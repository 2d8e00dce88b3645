// Short messages as a modem takes them in PDU mode. A number that is none, an empty text and one of more than 255
// parts give no PDU at all.
#pragma once

#include "comm/sms/codec/PhoneNumbers.h"

#include <QByteArray>
#include <QList>
#include <QString>

struct Pdu {
    QByteArray hex;
    int length = 0;  // octets without the service centre: what AT+CMGS announces
};

// UCS-2 in parts of 66 letters, each with a header even when it is the only one, and a delivery report asked for.
QList<Pdu> BuildPduParts(const QString& number, const QString& text);

// One UCS-2 message of the first 70 letters, to an international number.
QList<Pdu> singlePdu(const QString& centre, const QString& number, const QString& text, bool deliveryReport);

struct SendOptions {
    bool RequestDeliveryReport = false, IsConcatenatedSMS = true, IsFlashSMS = false;
    int SMSValidity = 6;  // 1 to 6: an hour, six hours, a day, three days, a week, the longest
};
QList<Pdu> textPdus(const QString& number, const QString& text, const SendOptions& options);  // the cheapest coding
QList<Pdu> wapPushPdus(const QString& number, const QString& text, const QString& url, const SendOptions& options);
