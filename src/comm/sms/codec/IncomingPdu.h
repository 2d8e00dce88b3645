// What a modem hands out: received and stored messages, delivery reports, texts of the network. All of it comes from
// outside, so anything may be cut short or be no message at all.
#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

#include <optional>

struct ShortMessage {
    QString centre, number, text;
    QString time;            // "26/04/20 09:30:00", as the network stamped it
    QString concatenated;    // "reference,part,parts" for a part of a long message
    bool isReport = false;   // a delivery report; `number` is the recipient
    int deliveryStatus = 0;  // of a report: 1 received, 2 passed on, 3 failed, 0 the network still tries
    int location = 0;        // in the modem's storage
    int status = 0;          // there: 1 unread, 2 read, 3 unsent, 4 sent
};

std::optional<ShortMessage> DecodePUD(const QByteArray& hex);

// The messages in the answer to AT+CMGR or AT+CMGL, whether the modem is in text mode or in PDU mode.
QList<ShortMessage> storedMessages(const QList<QByteArray>& lines);

QList<QByteArray> answerFields(const QByteArray& line);  // `+CMTI: "SM",3` is SM and 3
QString ussdText(const QByteArray& line);                // of a +CUSD line
