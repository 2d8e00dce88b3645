// What runs the statements of a Server: the embedded server, or the driver for one in the network.
#pragma once

#include "sqlserver/Server.h"

namespace sqlserver {

class Backend {
public:
    virtual ~Backend() = default;

    virtual QString dataFolder() const = 0;
    virtual QStringList catalogs() = 0;
    virtual bool hasCatalog(const QString& name) = 0;
    virtual void registerProcedure(const QString& name, const QStringList& parameters, ProcedureBody body) = 0;

    virtual BatchResult run(Connection& connection, const QString& batch) = 0;

    // Transactions: one successful commit() or one rollback() follows each begin().
    virtual void begin() = 0;
    virtual void commit() = 0;
    virtual void rollback() = 0;

    // Whether rows are written back by row id. Without, they are found by their key.
    virtual bool hasRowIds() const { return false; }
    virtual qint64 insertedRowId() const { return 0; }
};

}  // namespace sqlserver
