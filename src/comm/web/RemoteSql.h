// The service that keeps a remote copy of the books. Its address is the second of the four lines of WebService.dll,
// a text file, which is read for every call.
#pragma once

#include "comm/web/Http.h"

class VelmoraWebService {
public:
    explicit VelmoraWebService(const QUrl& address) : m_address(address) {}

    QString SqlExec(const QString& statement) const { return call("SqlExec", statement); }        // answers a query
    QString RunSqlExec(const QString& statement) const { return call("RunSqlExec", statement); }  // for all that writes
    QString RunSqlExecV(const QString& statement) const { return call("RunSqlExecV", statement); }
    QString FieldByName(const QString& select) const { return call("FieldByName", select); }  // the selected value

private:
    QString call(const QString& operation, const QString& statement) const;

    QUrl m_address;
};

VelmoraWebService GetVelmoraWebService();  // DeviceError without the file, or with fewer than four lines
