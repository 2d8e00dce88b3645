// As much SOAP as the outside services need: one operation with texts as its parameters, and one text as its result.
// Operations and names are fixed, so no service description is read.
#pragma once

#include "comm/web/Http.h"

struct SoapCall {
    QUrl address;
    QString space;  // the service's namespace
    QString operation;
    QString action;
    QList<std::pair<QString, QString>> parameters;
    bool rpcStyle = false;  // parameters name their type and stand outside the namespace
    bool version12 = false;
};

// The text of the result. DeviceError for a fault, an unreadable answer, or none.
QString callSoap(const SoapCall& call);

struct SoapAnswer {
    enum Kind { Unreadable, Fault, Result } kind = Unreadable;
    QString text = {};
};
SoapAnswer readSoapAnswer(const QByteArray& document);

QString xmlCharacters(QString text);  // without the control characters that no XML document may hold
