// The starter databases in a folder of their own, for one test to read and write. Copies what was built, so it is fast.
#pragma once

#include "sqlserver/Server.h"

#include <QTemporaryDir>

class StarterData {
public:
    explicit StarterData(const QStringList& catalogs = {QStringLiteral("VOK"), QStringLiteral("VOKSimple")});

    QString folder() const { return m_folder.path(); }
    sqlserver::Server& server() { return *m_server; }
    void close() { m_server.reset(); }  // all connections of the server must be gone before
    std::unique_ptr<sqlserver::Connection> connect(const QString& catalog) { return m_server->connect(catalog); }

    // Through the program that makes the data: a login for the owner, a year of business. Slow ones: keep them few.
    void setLogin(const QString& user, const QString& password);
    void addBook(int voucherLines);

private:
    QTemporaryDir m_folder;
    std::unique_ptr<sqlserver::Server> m_server;

    void make(const QStringList& arguments);
};
