// What is known of tables and views, read from the files once for each state of their schema.
#pragma once

#include "sqlserver/engine/Engine.h"

#include <list>

namespace sqlserver {

class TableCache {
public:
    TableCache(Engine& engine, const QString& dataFolder) : m_engine(engine), m_dataFolder(dataFolder) {}

    // Stays valid while the schema changes a few more times.
    const TableInfo* find(const QString& schema, QStringView name);
    void forgetAll();
    bool changedOutside();  // another process has changed a schema that is kept here

private:
    struct Schema {
        qint64 version = -1;
        QHash<QString, std::shared_ptr<const TableInfo>> tables;  // by folded name; null: there is none
    };

    qint64 version(const QString& schema);
    std::shared_ptr<const TableInfo> read(const QString& schema, const QString& name);
    bool isReadable(const TableInfo& view);
    void addViewTypes(TableInfo& view);
    void retire(Schema schema);

    Engine& m_engine;
    QString m_dataFolder;
    QHash<QString, Schema> m_schemas;
    std::list<Schema> m_retired;  // callers may still hold pointers into them
};

}  // namespace sqlserver
