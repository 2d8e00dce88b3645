// As much SOAP as the outside services need: one operation with texts as its parameters, and a text or a list of
// records as its result. Operations and names are fixed, so no service description is read.
#pragma once

#include "comm/web/Http.h"

#include <QHash>

using SoapValues = QList<std::pair<QString, QString>>;
using SoapRecord = QHash<QString, QString>;

struct SoapCall {
    QUrl address;
    QString space;  // the service's namespace
    QString operation;
    QString action;
    SoapValues parameters;
    bool rpcStyle = false;  // parameters name their type and stand outside the namespace
    bool version12 = false;
};

struct SoapAnswer {
    enum Kind { Unreadable, Fault, Result } kind = Unreadable;
    QString text = {};
    QList<SoapRecord> records = {};  // of a result that is a list
};

SoapAnswer callSoap(const SoapCall& call);  // a result; DeviceError for a fault, an unreadable answer, or none
SoapAnswer readSoapAnswer(const QByteArray& document);

QUrl soapAddress(const QString& stored, const QString& path);  // serviceAddress, without a "?wsdl"
QString xmlBoolean(bool value);
QString xmlCharacters(QString text);  // without the control characters that no XML document may hold
