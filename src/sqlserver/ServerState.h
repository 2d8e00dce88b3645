// What all connections of a server share.
#pragma once

#include "sqlserver/Engine.h"

#include <QHash>

namespace sqlserver {

struct Procedure {
    QString name;
    QStringList parameters;
    ProcedureBody body;
};

struct Server::State {
    State(const QString& folder, const Settings& settings) : dataFolder(folder), engine(folder, settings) {}

    QString dataFolder;
    Engine engine;
    QHash<QString, Procedure> procedures;  // those written in C++, by folded name
    std::shared_ptr<void> language;        // whatever the language half keeps for all connections
};

}  // namespace sqlserver
