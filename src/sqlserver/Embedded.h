// The embedded server: the language over the engine.
#pragma once

#include "sqlserver/Backend.h"
#include "sqlserver/engine/Engine.h"

namespace sqlserver {

// Owns the engine with its data and the session that batches share. Questions about catalogs and
// the transaction calls go straight to the engine, while batches, procedures and the last inserted
// row id go through the session.
class Session;

class Embedded : public Backend {
public:
    Embedded(const QString& dataFolder, const Settings& settings);
    // Defined where Session is complete, which the unique_ptr needs in order to delete it.
    ~Embedded() override;

    Engine& engine() { return m_engine; }

    QString dataFolder() const override { return m_dataFolder; }
    QStringList catalogs() override { return m_engine.catalogs(); }
    bool hasCatalog(const QString& name) override { return m_engine.hasCatalog(name); }
    void registerProcedure(const QString& name, const QStringList& parameters, ProcedureBody body) override;
    BatchResult run(Connection& connection, const QString& batch) override;
    void begin() override { m_engine.begin(); }
    void commit() override { m_engine.commit(); }
    void rollback() override { m_engine.rollback(); }
    bool hasRowIds() const override { return !m_engine.isStrict(); }
    qint64 insertedRowId() const override;

private:
    QString m_dataFolder;
    // Must stand before m_session, which is built from it and has to be destroyed first.
    Engine m_engine;
    std::unique_ptr<Session> m_session;
};

}  // namespace sqlserver
