/*
 * Decides by the constructor whether catalogs are files of a data folder or lie on a server in the
 * network, and passes every later question to that backend.
 */
#include "sqlserver/Server.h"

#include "sqlserver/Embedded.h"
#include "sqlserver/remote/Remote.h"

namespace sqlserver {

Server::Server(const QString& dataFolder, const Settings& settings)
    : m_backend(std::make_unique<Embedded>(dataFolder, settings)) {}
Server::Server(const NetworkAddress& address, const Settings& settings)
    : m_backend(std::make_unique<Remote>(address, settings)) {}
// Stands here because the header only declares Backend, which unique_ptr must know completely to
// delete it.
Server::~Server() = default;

QString Server::dataFolder() const {
    return m_backend->dataFolder();
}
std::unique_ptr<Connection> Server::connect(const QString& catalog) {
    return std::make_unique<Connection>(*this, catalog);
}

bool Server::hasCatalog(const QString& name) const {
    return m_backend->hasCatalog(name);
}
QStringList Server::catalogs() const {
    return m_backend->catalogs();
}

void Server::registerProcedure(const QString& name, const QStringList& parameters, ProcedureBody body) {
    m_backend->registerProcedure(name, parameters, std::move(body));
}

}  // namespace sqlserver
