// The database server of a process. The embedded one keeps catalogs as files of a data folder (NAME_data.mdf beside
// NAME_log.ldf), on which several processes of one machine may work at once; several machines share a SQL Server.
#pragma once

#include "sqlserver/Connection.h"

#include <QString>
#include <QVariantList>

#include <chrono>
#include <functional>
#include <memory>

namespace sqlserver {

struct Settings {
    std::chrono::milliseconds busyTimeout{15000};  // how long a writer waits for another process
    bool durable = true;                           // false only for building data that can be built again
    // Finds files that statements name in the manner of another system ("C:\\x.bak"); without it they lie below the
    // data folder.
    std::function<QString(const QString&)> locate = {};
    // The embedded server refuses what a server in the network would refuse or do otherwise. The tests run so.
    bool strict = qEnvironmentVariableIntValue("SUITE_STRICT_SQL") != 0;
};

struct NetworkAddress {
    QString server;  // "host", "host,port" or "host\\instance"
    QString login, password;
    bool encrypted = true;
    // Authorities that must vouch for the server before it gets a password: "system" stands for those that this machine
    // trusts, a path for a file with certificates. "any" and "" accept every server.
    QString certificate = {};
};

class Backend;

// A procedure written in C++: named and positional arguments arrive in the order of `parameters`.
using ProcedureBody = std::function<BatchResult(Connection&, const QVariantList& arguments)>;

class Server {
public:
    explicit Server(const QString& dataFolder, const Settings& settings = {});
    explicit Server(const NetworkAddress& address, const Settings& settings = {});  // connects when first asked
    ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    QString dataFolder() const;  // empty when the catalogs' files aren't on this machine
    std::unique_ptr<Connection> connect(const QString& catalog = QStringLiteral("master"));

    bool hasCatalog(const QString& name) const;
    QStringList catalogs() const;

    void registerProcedure(const QString& name, const QStringList& parameters, ProcedureBody body);

    Backend& backend() const { return *m_backend; }

private:
    std::unique_ptr<Backend> m_backend;
};

// Quotes a text as a literal: apostrophes doubled. Every value that code writes into a statement goes through here
// or through number().
QString literal(QStringView text);
QString unicodeLiteral(QStringView text);  // N'…'
QString identifier(QStringView name);      // [name], closing brackets doubled

}  // namespace sqlserver
