/*
 * Keeps the name of a catalog and passes batches on to the server's backend, which is given the
 * connection along with the text. select() goes through run(), so the check for a free line and
 * the watcher cover both.
 */
#include "sqlserver/Connection.h"

#include "sqlserver/Backend.h"
#include "sqlserver/BatchWatcher.h"
#include "sqlserver/LongReading.h"

namespace sqlserver {

Connection::Connection(Server& server, const QString& catalog) : m_server(server), m_catalog(QStringLiteral("master")) {
    if (catalog.compare(m_catalog, Qt::CaseInsensitive) != 0) use(catalog);
}

Connection::~Connection() = default;

QString Connection::catalog() const {
    return m_catalog;
}
Server& Connection::server() const {
    return m_server;
}

void Connection::use(const QString& catalog) {
    // Checked before the assignment: after a throw the former catalog is still in use.
    if (!m_server.hasCatalog(catalog))
        throw Error(ErrorKind::Name, QStringLiteral("There is no database %1.").arg(catalog));
    m_catalog = catalog;
}

BatchResult Connection::run(const QString& batch) {
    // Comes first, so that the watcher sees no batch that is refused here.
    requireFreeLine();
    if (batchWatcher) batchWatcher(batch);
    return m_server.backend().run(*this, batch);
}

ResultSet Connection::select(const QString& statement) {
    BatchResult result = run(statement);
    if (result.sets.empty()) throw Error(ErrorKind::Syntax, QStringLiteral("The statement returns no rows."));
    // Further result sets of the statement are dropped.
    return std::move(result.sets.front());
}

}  // namespace sqlserver
