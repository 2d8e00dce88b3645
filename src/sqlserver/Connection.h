// A view of the server that runs Transact-SQL. It only knows which catalog unqualified names mean: all connections of
// a process see each other's rows, temporary tables and open transaction.
#pragma once

#include "sqlserver/Error.h"
#include "sqlserver/ResultSet.h"

#include <QPair>
#include <QVariant>

#include <memory>
#include <vector>

namespace sqlserver {

class Server;

struct BatchResult {
    std::vector<ResultSet> sets;  // results of the batch's SELECTs, in their order
    qint64 rowsAffected = 0;      // by the last INSERT, UPDATE or DELETE
    qint64 identity = 0;          // SCOPE_IDENTITY() after the batch, 0 when nothing was inserted
    QStringList messages;         // PRINT
};

using FieldValues = QList<QPair<QString, QVariant>>;  // column name, new value; an invalid QVariant is null

class Connection {
public:
    Connection(Server& server, const QString& catalog);
    ~Connection();
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    QString catalog() const;
    void use(const QString& catalog);
    Server& server() const;

    // Runs a whole text, any number of statements and "go" lines. Throws Error; what an open transaction
    // of the caller holds is kept, the failing statement itself leaves nothing behind.
    BatchResult run(const QString& batch);
    ResultSet select(const QString& statement);  // the first result set; throws when there is none

    // Row-wise writing for result sets that isEditable() says yes to. Values may be texts, as everywhere.
    void updateRow(ResultSet& rows, int row, const FieldValues& values);
    void appendRow(ResultSet& rows, const FieldValues& values);  // the new row becomes the last
    void deleteRow(ResultSet& rows, int row);

private:
    Server& m_server;
    QString m_catalog;
};

// Commits with commit(), rolls back when it goes out of scope without. Inner ones belong to the outermost.
class Transaction {
public:
    explicit Transaction(Connection& connection);
    ~Transaction();
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;
    void commit();

private:
    Connection& m_connection;
    bool m_open = true;
};

}  // namespace sqlserver
