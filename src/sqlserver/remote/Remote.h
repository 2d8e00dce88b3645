// The driver for a SQL Server in the network. A process has a single line to the server, since its connections share
// temporary tables and the transaction. A lost line is an error, and the next statement connects again. Only statements
// that leave nothing behind are sent once more without a word, such as a read after the server's restart. Each commit
// writes a note into the catalog that it changed (table LastCommits), where an unanswered commit can be looked up.
#pragma once

#include "sqlserver/Backend.h"
#include "sqlserver/remote/Batches.h"
#include "sqlserver/remote/TdsLine.h"

#include <QUuid>

#include <mutex>

namespace sqlserver {

class Remote : public Backend {
public:
    Remote(const NetworkAddress& address, const Settings& settings);

    QString dataFolder() const override { return {}; }
    QStringList catalogs() override;
    bool hasCatalog(const QString& name) override;
    void registerProcedure(const QString& name, const QStringList& parameters, ProcedureBody body) override;
    BatchResult run(Connection& connection, const QString& batch) override;
    void begin() override;
    void commit() override;
    void rollback() override;

private:
    std::unique_ptr<TdsLine> connect() const;
    TdsLine& line();
    BatchResult send(const QString& text);
    // For what only reads or begins a transaction. An empty catalog stands for any.
    std::optional<TdsFailure> ask(const QString& text, const QString& catalog, BatchResult& result,
                                  const QString& table = {});
    void runBatch(Connection& connection, const RemoteBatch& batch, const QString& source, BatchResult& result);
    [[noreturn]] void fail(const TdsFailure& failure, int position = -1, bool mayHaveLasted = false);
    void undoOnServer();
    QString noteOfCommit() const;
    std::optional<bool> wasCommitted() const;
    void prepareNotes();

    NetworkAddress m_address;
    qint64 m_lockMilliseconds;
    std::unique_ptr<TdsLine> m_line;
    QStringList m_catalogs;  // as last read
    int m_openTransactions = 0;
    bool m_transactionFailed = false;  // until the outermost has ended: what it would still write must not count
    QString m_changedCatalog;          // by the transaction, last; empty: it has only read
    const QString m_program = QUuid::createUuid().toString(QUuid::WithoutBraces);
    qint64 m_commits = 0;
    QHash<QString, bool> m_keepsNotes;  // catalogs; false: this login can't write there
    std::recursive_mutex m_mutex;
};

}  // namespace sqlserver
