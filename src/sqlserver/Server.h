// The embedded database server: one for each process and data folder. Catalogs are files of that folder
// (NAME_data.mdf beside NAME_log.ldf); several processes may work on one folder at once.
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
};

// A procedure written in C++: named and positional arguments arrive in the order of `parameters`.
using ProcedureBody = std::function<BatchResult(Connection&, const QVariantList& arguments)>;

class Server {
public:
    explicit Server(const QString& dataFolder, const Settings& settings = {});
    ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    QString dataFolder() const;
    std::unique_ptr<Connection> connect(const QString& catalog = QStringLiteral("master"));

    bool hasCatalog(const QString& name) const;
    QStringList catalogs() const;

    void registerProcedure(const QString& name, const QStringList& parameters, ProcedureBody body);

    struct State;
    State& state() { return *m_state; }

private:
    std::unique_ptr<State> m_state;
};

// Quotes a text as a literal: apostrophes doubled. Every value that code writes into a statement goes through here
// or through number().
QString literal(QStringView text);
QString unicodeLiteral(QStringView text);  // N'…'
QString identifier(QStringView name);      // [name], closing brackets doubled

}  // namespace sqlserver
