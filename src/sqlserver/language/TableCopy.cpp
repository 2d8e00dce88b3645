/*
 * Copies a table's definition and all its rows into memory, and rebuilds both from there on
 * demand. putBack() leaves the copy unchanged, so it can be used repeatedly.
 */
#include "sqlserver/language/TableCopy.h"

#include "sqlserver/engine/SqliteError.h"

#include <sqlite3.h>

namespace sqlserver {

TableCopy::TableCopy(Engine& engine, const TableInfo& table)
    : m_name(quoted(table.schema) + u'.' + quoted(table.name)), m_definition(TableDefinition::read(engine, table)) {
    Statement rows = engine.prepare(QStringLiteral("SELECT * FROM ") + m_name);
    while (rows.step()) {
        // SQLite's column values last only until the next step(), hence the duplicates, each freed
        // with its last owner.
        for (int i = 0; i < int(m_definition.fields.size()); ++i)
            m_values.emplace_back(sqlite3_value_dup(sqlite3_column_value(rows.handle(), i)), sqlite3_value_free);
    }
}

void TableCopy::putBack(Engine& engine) const {
    engine.execute(QStringLiteral("DROP TABLE IF EXISTS ") + m_name);
    engine.execute(m_definition.createText(m_name));
    const int columns = int(m_definition.fields.size());
    const QString places = QStringLiteral(",?").repeated(columns).sliced(1);
    Statement insert = engine.prepare(QStringLiteral("INSERT INTO %1 VALUES(%2)").arg(m_name, places));
    for (auto value = m_values.begin(); value != m_values.end();) {
        // The values lie flat, so each round takes `columns` of them: with 3 columns, row 1 is
        // values 3 to 5.
        for (int i = 1; i <= columns; ++i) sqlite3_bind_value(insert.handle(), i, (value++)->get());
        insert.step();
        sqlite3_reset(insert.handle());
    }
}

}  // namespace sqlserver
