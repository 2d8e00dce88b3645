#include "sqlserver/Connection.h"

#include "sqlserver/SqliteError.h"
#include "sqlserver/language/Interpreter.h"

namespace sqlserver {

struct Connection::State {
    Server& server;
    std::shared_ptr<Session> session;
    QString catalog;
    int running = 0;  // nested runs: a procedure in C++ calls back
};

namespace {

std::shared_ptr<Session> sessionOf(Server::State& server) {
    if (!server.language) server.language = std::make_shared<Session>(server);
    return std::static_pointer_cast<Session>(server.language);
}

}  // namespace

Connection::Connection(Server& server, const QString& catalog)
    : m_state(new State{server, sessionOf(server.state()), QStringLiteral("master")}) {
    if (catalog.compare(m_state->catalog, Qt::CaseInsensitive) != 0) use(catalog);
}

Connection::~Connection() = default;

QString Connection::catalog() const { return m_state->catalog; }
Server& Connection::server() const { return m_state->server; }

void Connection::use(const QString& catalog) {
    if (!m_state->session->engine.hasCatalog(catalog)) throw Error(ErrorKind::Name, QStringLiteral("There is no database %1.").arg(catalog));
    m_state->catalog = catalog;
}

BatchResult Connection::run(const QString& batch) {
    const std::lock_guard lock(m_state->session->mutex);
    Engine& engine = m_state->session->engine;
    const int depth = engine.transactionDepth();
    BatchResult result;
    try {
        Interpreter(*m_state->session, *this, result).run(batch);
    } catch (...) {
        // What the batch itself began must not stay open; what the caller began is the caller's.
        if (depth == 0) engine.rollback();
        while (engine.transactionDepth() > depth) engine.commit();
        throw;
    }
    return result;
}

ResultSet Connection::select(const QString& statement) {
    BatchResult result = run(statement);
    if (result.sets.empty()) throw Error(ErrorKind::Syntax, QStringLiteral("The statement returns no rows."));
    return std::move(result.sets.front());
}

}  // namespace sqlserver
