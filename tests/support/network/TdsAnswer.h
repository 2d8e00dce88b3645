// What a SQL Server answers, token by token, in version 7.4 of its protocol.
#pragma once

#include "sqlserver/Connection.h"

class TdsAnswer {
public:
    enum Done : quint16 { Last = 0, More = 1, Failed = 2, Counted = 0x10, Cancelled = 0x20 };

    void loginAccepted();
    void catalogIs(const QString& catalog);
    void error(int number, const QString& message, int line = 1);
    void printed(const QString& message);
    void rows(const sqlserver::ResultSet& set);  // each column in the type that it was declared with
    void done(quint16 status, qint64 count = 0);

    const QByteArray& bytes() const { return m_bytes; }

private:
    void message(quint8 token, int number, quint8 severity, const QString& text, int line);
    void sized(quint8 token, const QByteArray& content);

    QByteArray m_bytes;
};
