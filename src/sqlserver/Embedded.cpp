/*
 * Runs batches with an Interpreter made anew for each, over one engine and one session that
 * outlive them. The session's lock is held for the whole batch, so batches of several threads run
 * one after another.
 */
#include "sqlserver/Embedded.h"

#include "sqlserver/LongReading.h"
#include "sqlserver/language/Interpreter.h"

#include <sqlite3.h>

#include <QScopeGuard>

namespace sqlserver {

Embedded::Embedded(const QString& dataFolder, const Settings& settings)
    : m_dataFolder(dataFolder), m_engine(dataFolder, settings), m_session(std::make_unique<Session>(m_engine)) {}

Embedded::~Embedded() = default;

void Embedded::registerProcedure(const QString& name, const QStringList& parameters, ProcedureBody body) {
    // The folded key makes spellings that differ only in case one procedure; the name as given is
    // kept beside it.
    m_session->procedures.insert(name.toCaseFolded(), {name, parameters, std::move(body)});
}

BatchResult Embedded::run(Connection& connection, const QString& batch) {
    const std::lock_guard lock(m_session->mutex);
    const int depth = m_engine.transactionDepth();
    // Also runs when the batch throws. SQLite's total doesn't go down on a rollback, so changes
    // that were undone count too.
    const auto countChanges = qScopeGuard([this, before = sqlite3_total_changes(m_engine.handle())] {
        if (sqlite3_total_changes(m_engine.handle()) != before) ++changingBatches;
    });
    BatchResult result;
    try {
        Interpreter(*m_session, connection, result).run(batch);
    } catch (...) {
        // What the batch itself began must not stay open; what the caller began is the caller's.
        if (depth == 0) m_engine.rollback();
        while (m_engine.transactionDepth() > depth) m_engine.commit();
        throw;
    }
    return result;
}

qint64 Embedded::insertedRowId() const {
    return m_session->insertedRow;
}

}  // namespace sqlserver
