// A table as CREATE TABLE makes it. SQLite can only add a column to a table that exists; every other change reads the
// definition, changes it here, and moves the rows into a new table.
#pragma once

#include "sqlserver/engine/Engine.h"

namespace sqlserver {

// The type that a column made from this one gets; computed columns have none of their own.
QString storableType(const Column& column);

struct TableDefinition {
    struct Field {
        QString name;
        QString type;  // of Transact-SQL: nvarchar(50)
        bool notNull = false;
        bool identity = false;
        QString defaultValue = {};  // in SQLite's dialect

        QString text() const;
    };
    struct Key {
        QStringList columns;
        bool primary = false;
    };

    std::vector<Field> fields;
    std::vector<Key> keys;

    static TableDefinition read(Engine& engine, const TableInfo& table);
    QString createText(const QString& fullName) const;

    // Gives an existing table this definition. Columns keep their values by name; new columns get their defaults.
    void replace(Engine& engine, const TableInfo& table) const;
};

}  // namespace sqlserver
