// What is known of tables and views, read from the files once for each state of their schema.
#pragma once

#include "sqlserver/Engine.h"

namespace sqlserver {

class TableCache {
public:
    explicit TableCache(Engine& engine) : m_engine(engine) {}

    const TableInfo* find(const QString& schema, QStringView name);
    void forget(const QString& schema) { m_schemas.remove(schema); }
    void forgetAll() { m_schemas.clear(); }
    bool changedOutside();  // whether another process changed a schema that was read here

private:
    struct Schema {
        qint64 version = -1;
        QHash<QString, std::shared_ptr<const TableInfo>> tables;  // by folded name; null: there is none
    };

    qint64 version(const QString& schema);
    std::shared_ptr<const TableInfo> read(const QString& schema, const QString& name);
    void addViewTypes(TableInfo& view);

    Engine& m_engine;
    QHash<QString, Schema> m_schemas;
};

}  // namespace sqlserver
