#include "sqlserver/Server.h"

#include "sqlserver/ServerState.h"

namespace sqlserver {

Server::Server(const QString& dataFolder, const Settings& settings)
    : m_state(std::make_unique<State>(dataFolder, settings)) {}
Server::~Server() = default;

QString Server::dataFolder() const {
    return m_state->dataFolder;
}
std::unique_ptr<Connection> Server::connect(const QString& catalog) {
    return std::make_unique<Connection>(*this, catalog);
}

bool Server::hasCatalog(const QString& name) const {
    return m_state->engine.hasCatalog(name);
}
QStringList Server::catalogs() const {
    return m_state->engine.catalogs();
}

void Server::registerProcedure(const QString& name, const QStringList& parameters, ProcedureBody body) {
    m_state->procedures.insert(name.toCaseFolded(), {name, parameters, std::move(body)});
}

}  // namespace sqlserver
