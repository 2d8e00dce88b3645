/*
 * Copies whole catalogs from the embedded server to another one by running statements there. For
 * each catalog a database is created, then its tables with rows, counters and indexes, then views,
 * procedures and triggers. Definitions are read through the engine, rows through a connection. If
 * an Error comes up on the way, every database made so far is dropped again, so that the target
 * has all of the catalogs or none.
 */
#include "sqlserver/catalogs/CatalogCopy.h"

#include "sqlserver/Embedded.h"
#include "sqlserver/catalogs/TableScript.h"
#include "sqlserver/engine/SqliteError.h"

namespace sqlserver {
namespace {

// SQL Server takes at most 1000 rows in one VALUES list.
constexpr int rowsPerStatement = 200;

// Reverses the texts of a result: True and False become 1 and 0, hex digits get their 0x back, and
// null is told by isNull, as its text looks like an empty one.
QString valueOf(const ResultSet& rows, int row, int column) {
    if (rows.isNull(row, column)) return u"NULL"_qs;
    const QString text = rows.text(row, column);
    switch (rows.column(column).type) {
        case Type::Integer:
        case Type::Float:
            return text;
        case Type::Bit:
            return text == u"True" ? u"1"_qs : u"0"_qs;
        case Type::Binary:
            return u"0x"_qs + text;
        default:
            return unicodeLiteral(text);
    }
}

class Copy {
public:
    // `embedded` must have the embedded backend; the cast throws for any other.
    Copy(Server& embedded, const QString& catalog, Server& target)
        : m_engine(dynamic_cast<Embedded&>(embedded.backend()).engine()),
          m_from(embedded, catalog),
          m_to(target, catalog),
          m_schema(quoted(m_engine.schemaOf(catalog))) {}

    void run() {
        // One transaction around all reading, so that the first table and the last belong to the
        // same state.
        Transaction unchangedMeanwhile(m_from);
        // Tables come first because the rest refers to them, and triggers last, so that they don't
        // fire for the copied rows.
        for (const QString& name : objects(u"table"_qs)) copyTable(TableInfo(*m_engine.table(m_from.catalog(), name)));
        for (const QString& name : objects(u"view"_qs)) m_to.run(*m_engine.source(m_from.catalog(), u"view"_qs, name));
        for (const QString& text :
             texts(u"SELECT text FROM %1.server_sources WHERE kind IN ('procedure', 'trigger')"_qs.arg(m_schema)))
            m_to.run(text);
        unchangedMeanwhile.commit();
    }

private:
    QStringList texts(const QString& select) {
        QStringList found;
        for (Statement rows = m_engine.prepare(select); rows.step();) found += rows.text(0);
        return found;
    }

    QStringList objects(const QString& type) {  // in the order in which they were made
        // Both prefixes have seven characters; they mark SQLite's own tables and the server's.
        return texts(
            u"SELECT name FROM %1.sqlite_master WHERE type = '%2' AND substr(name, 1, 7) NOT IN ('sqlite_', "
            u"'server_') ORDER BY rowid"_qs.arg(m_schema, type));
    }

    void copyTable(const TableInfo& table) {
        TableDefinition definition = TableDefinition::read(m_engine, table);
        // A default without a plain form is computed by SQLite now and goes over as a fixed
        // literal, as quote(2 * 3) gives 6.
        for (TableDefinition::Field& field : definition.fields)
            if (!field.defaultValue.isEmpty() && plainDefault(field.defaultValue).isEmpty())
                field.defaultValue = texts(u"SELECT quote(%1)"_qs.arg(field.defaultValue)).first();
        m_to.run(createTableText(table.name, definition));
        try {
            copyRows(table);
        } catch (const Error& error) {
            throw Error(error.kind(), u"%1.%2: %3"_qs.arg(m_from.catalog(), table.name, error.message()));
        }
        // Made after the rows, so the inserts needn't keep them up to date.
        for (const QString& index : createIndexTexts(m_engine, table)) m_to.run(index);
    }

    void copyRows(const TableInfo& table) {
        const QString name = identifier(table.name);
        const ResultSet rows = m_from.select(u"SELECT * FROM "_qs + name);
        QStringList columns, pending;
        // The values follow the order of SELECT *, so table.columns must have the same.
        for (const Column& column : table.columns) columns += column.name;
        QString insert = u"INSERT INTO %1 (%2) VALUES "_qs.arg(name, nameList(columns)), end;
        // SQL Server refuses given identity values otherwise, and allows this for one table at a
        // time; hence each statement switches it on and off itself.
        if (table.identityColumn >= 0) {
            insert.prepend(u"SET IDENTITY_INSERT %1 ON "_qs.arg(name));
            end = u" SET IDENTITY_INSERT %1 OFF"_qs.arg(name);
        }
        for (int row = 0; row < rows.rowCount(); ++row) {
            QStringList values;
            for (int column = 0; column < rows.columnCount(); ++column) values += valueOf(rows, row, column);
            pending += u'(' + values.join(u',') + u')';
            // 450 rows go in statements of 200, 200 and 50; an empty table sends none.
            if (pending.size() == rowsPerStatement || row == rows.rowCount() - 1)
                m_to.run(insert + std::exchange(pending, {}).join(u',') + end);
        }
        if (table.identityColumn >= 0) copyCounter(table, rows.rowCount() == 0);
    }

    // Numbers of deleted rows are never drawn again. A table that never had a row starts at the value itself.
    void copyCounter(const TableInfo& table, bool isEmpty) {
        const QStringList last =
            texts(u"SELECT seq FROM %1.sqlite_sequence WHERE name = %2"_qs.arg(m_schema, literal(table.name)));
        if (last.isEmpty()) return;
        // With 7 as the last number drawn, a table with rows is set to 7 and an emptied one to 8;
        // both continue with 8.
        m_to.run(u"DBCC CHECKIDENT (%1, RESEED, %2)"_qs.arg(literal(table.name),
                                                            QString::number(last.first().toLongLong() + isEmpty)));
    }

    // Stands before m_schema, which is made with its help.
    Engine& m_engine;
    Connection m_from, m_to;
    QString m_schema;
};

}  // namespace

void copyCatalogs(Server& embedded, const QStringList& names, Server& target) {
    // All names are checked before anything is created, so a database that was there before is
    // never among those dropped.
    for (const QString& name : names)
        if (target.hasCatalog(name))
            throw Error(ErrorKind::Name, u"The server has a database %1 already."_qs.arg(name));
    Connection master(target, u"master"_qs);
    QStringList made;
    try {
        for (const QString& name : names) {
            master.run(u"CREATE DATABASE "_qs + identifier(name));
            // Noted only after CREATE DATABASE succeeded, so the cleanup drops nothing that this
            // call didn't make.
            made += name;
            Copy(embedded, name, target).run();
        }
    } catch (const Error&) {
        for (const QString& name : made) master.run(u"DROP DATABASE "_qs + identifier(name));
        throw;
    }
}

}  // namespace sqlserver
