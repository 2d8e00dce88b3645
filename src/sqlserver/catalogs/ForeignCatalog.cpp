/*
 * Makes a database file of foreign origin again instead of taking it over. An embedded server in a
 * temporary folder creates an empty catalog; the foreign file is attached beside it, its tables
 * are created from their definitions and its rows, counters and statistics copied. The texts of
 * views, procedures and triggers are read as data, and go into the new catalog only after the
 * foreign file is detached. At the end the finished file is moved to its place.
 */
#include "sqlserver/catalogs/ForeignCatalog.h"

#include "sqlserver/Embedded.h"
#include "sqlserver/catalogs/ForeignViews.h"
#include "sqlserver/catalogs/TableScript.h"
#include "sqlserver/engine/Functions.h"
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/engine/TableCache.h"
#include "sqlserver/language/Parser.h"

#include <sqlite3.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

namespace sqlserver {
namespace {

const QString books = QStringLiteral("Books"), theirs = QStringLiteral("theirs");

// The table, view or trigger that a text creates, if the text is one CREATE statement.
struct Created {
    QString kind, name;
};
// The text is parsed just to learn its kind and name. One that doesn't parse, or holds a second
// statement or batch, gives nothing, and takeSources leaves it out.
std::optional<Created> createdBy(const QString& text) {
    try {
        const Program program = Parser(text).parse();
        if (program.batches.size() != 1 || program.batches.front().size() != 1) return {};
        const ast::Statement::Node& node = program.batches.front().front().node;
        if (const auto* view = std::get_if<ast::CreateView>(&node)) return Created{u"view"_qs, view->view.name};
        if (const auto* trigger = std::get_if<ast::CreateTrigger>(&node))
            return Created{u"trigger"_qs, trigger->trigger.name};
        if (const auto* procedure = std::get_if<ast::CreateProcedure>(&node))
            return Created{u"procedure"_qs, procedure->procedure.name};
    } catch (const Error&) {
    }
    return {};
}

class Rewriting {
public:
    // The engine serves for what must be said to SQLite directly, the connection m_books for
    // statements in the server's language. The cast throws if the server has another backend.
    explicit Rewriting(const QString& folder)
        : m_server(folder, {.durable = false, .strict = false}),
          m_engine(dynamic_cast<Embedded&>(m_server.backend()).engine()) {
        m_server.connect()->run(u"CREATE DATABASE "_qs + books);
        m_books = m_server.connect(books);
        m_engine.schemaOf(books);
        m_engine.execute(u"PRAGMA %1.journal_mode=OFF"_qs.arg(books));  // a file that isn't finished is thrown away
    }

    void run(const QString& foreign, const QStringList& compared) {
        // The switches must be set before ATTACH, so that they hold from the first reading of the
        // foreign schema.
        obeyNothing(true);
        Statement attach = m_engine.prepare(u"ATTACH ?1 AS "_qs + theirs);
        attach.bind(1, foreign);
        attach.step();
        requireSound();
        const QStringList tables = tableNames();
        // The texts are fetched while the file is attached, but stored after it is gone. Their
        // table isn't copied like the others, because the new catalog has its own.
        QStringList sources;
        if (tables.contains(u"server_sources"_qs))
            sources = texts(u"SELECT text FROM %1.server_sources ORDER BY name"_qs.arg(theirs));
        Transaction rows(*m_books);
        for (const QString& name : tables)
            if (name != u"server_sources") copyTable(name, compared.contains(name, Qt::CaseInsensitive));
        copyCounters();
        copyStatistics();
        // SQLite can't detach a database inside a transaction, so the commit comes before DETACH.
        rows.commit();
        m_engine.execute(u"DETACH "_qs + theirs);
        obeyNothing(false);
        takeSources(sources);
    }

private:
    // While on, SQLite runs no triggers or views, ignores CHECK constraints, limits the functions
    // that a schema may call and refuses direct writes to its own tables. The switches hold for
    // the whole connection, so they affect the new catalog too until they are turned back.
    void obeyNothing(bool on) {
        sqlite3* const database = m_engine.handle();
        sqlite3_db_config(database, SQLITE_DBCONFIG_TRUSTED_SCHEMA, !on, nullptr);
        sqlite3_db_config(database, SQLITE_DBCONFIG_ENABLE_TRIGGER, !on, nullptr);
        sqlite3_db_config(database, SQLITE_DBCONFIG_ENABLE_VIEW, !on, nullptr);
        sqlite3_db_config(database, SQLITE_DBCONFIG_DEFENSIVE, on, nullptr);
        m_engine.execute(u"PRAGMA ignore_check_constraints="_qs + (on ? u"ON"_qs : u"OFF"_qs));
        if (on) sqlite3_drop_modules(database, nullptr);  // of virtual tables
    }

    QStringList texts(const QString& select) {
        QStringList found;
        for (Statement rows = m_engine.prepare(select); rows.step();) found += rows.text(0);
        return found;
    }

    // A computed column would be worked out by the check already. This server makes none. And whoever asks SQLite about
    // tables and columns would get the answers of a table that has such a name.
    void requireSound() {
        const QString answering =
            u"SELECT 1 FROM %1.sqlite_master WHERE name LIKE 'pragma/_%' ESCAPE '/' LIMIT 1"_qs.arg(theirs);
        const QString computed =
            u"SELECT 1 FROM pragma_table_list l JOIN pragma_table_xinfo(l.name, '%1') c WHERE l.schema = '%1' AND "
            "l.type NOT IN ('view', 'virtual') AND c.hidden LIMIT 1"_qs.arg(theirs);
        if (!texts(answering).isEmpty() || !texts(computed).isEmpty() ||
            texts(u"PRAGMA %1.quick_check(1)"_qs.arg(theirs)).value(0) != u"ok")
            throw Error(ErrorKind::Storage, u"The database is damaged"_qs);
    }

    QStringList tableNames() {  // in the order in which they were made
        return texts(
            u"SELECT m.name FROM pragma_table_list l JOIN %1.sqlite_master m ON m.type = 'table' AND m.name = l.name "
            "WHERE l.schema = '%1' AND l.type NOT IN ('view', 'virtual') AND substr(l.name, 1, 7) <> 'sqlite_' "
            "ORDER BY m.rowid"_qs.arg(theirs));
    }

    void copyTable(const QString& name, bool isCompared) {
        const TableInfo table = *m_theirs.find(theirs, name);
        if (!table.query.isEmpty()) return;  // a table with the name of a system table couldn't be read
        const TableDefinition definition = TableDefinition::read(m_engine, table);
        // The table comes from the definition that was read, not from the CREATE text in the
        // foreign file.
        m_books->run(createTableText(name, definition));
        // The indexes are made before the rows, since SQLite can copy whole pages only if both
        // tables have the same indexes. It also needs a plain "*", which is why the columns are
        // listed for compared tables alone.
        for (const QString& index : createIndexTexts(m_engine, table)) m_books->run(index);
        // SQLite copies the pages of tables and indexes that are alike, if they are named so.
        QString values = u"*"_qs;
        if (isCompared) {
            QStringList columns;
            for (const TableDefinition::Field& field : definition.fields) {
                // A type that parseType doesn't know is treated as text, an identity column is
                // taken as it is. From an identity id and a text name comes: id, to_text(name).
                // The INSERT names no columns, so the fields must be in the table's order.
                const auto type = parseType(field.type);
                const bool isText = !field.identity && (!type || type->type == Type::Text);
                columns += (isText ? u"to_text(%1)"_qs : u"%1"_qs).arg(quoted(field.name));
            }
            values = columns.join(u',');
        }
        // All four texts go into one call of arg, because in a chain of calls a "%1" within a name
        // would be replaced as well.
        m_engine.execute(
            u"INSERT INTO %1.%2 SELECT %3 FROM %4.%2"_qs.arg(quoted(books), quoted(name), values, quoted(theirs)));
    }

    // SQLite makes sqlite_sequence with the first AUTOINCREMENT table and sqlite_stat1 with the
    // first ANALYZE, so either may be missing.
    bool has(const QString& schema, const char* table) {
        return !texts(u"SELECT name FROM %1.sqlite_master WHERE name = '%2'"_qs.arg(schema, QLatin1String(table)))
                    .isEmpty();
    }

    // Numbers of deleted rows are never drawn again.
    void copyCounters() {
        if (!has(books, "sqlite_sequence") || !has(theirs, "sqlite_sequence")) return;
        // Copying the rows has already filled the counters, so this must come after it and begin
        // by emptying them.
        m_engine.execute(u"DELETE FROM %1.sqlite_sequence"_qs.arg(books));
        // SQLite doesn't keep the names in this table unique: of 5 and 9 for one table, 9 is
        // taken. Joining with the new catalog's own tables leaves out counters that belong to none
        // of them.
        m_engine.execute(
            u"INSERT INTO %1.sqlite_sequence(name, seq) SELECT m.name, max(CAST(s.seq AS INTEGER)) FROM "
            "%1.sqlite_master m JOIN %2.sqlite_sequence s ON s.name = m.name WHERE m.type = 'table' AND "
            "m.sql LIKE '%AUTOINCREMENT%' GROUP BY m.name"_qs.arg(books, theirs));
    }

    // Counting all rows again would take as long as the check.
    void copyStatistics() {
        if (!has(theirs, "sqlite_stat1")) return;
        m_engine.execute(u"ANALYZE %1.server_sources"_qs.arg(books));  // ANALYZE makes the table for statistics
        // "1000 10" is taken over, "1000 10 unordered" isn't: numbers and spaces only.
        m_engine.execute(
            u"INSERT INTO %1.sqlite_stat1 SELECT tbl, idx, stat FROM %2.sqlite_stat1 WHERE stat NOT GLOB '*[^0-9 ]*'"_qs
                .arg(books, theirs));
    }

    void takeSources(const QStringList& sources) {
        Transaction all(*m_books);
        // Views are gathered and made together at the end, since one may read from another whose
        // name comes later. The other kinds are stored as text right away.
        ForeignViews views;
        for (const QString& text : sources) {
            const std::optional<Created> created = createdBy(text);
            if (!created) continue;
            if (created->kind == u"view")
                views.add(created->name, text);
            else
                m_engine.storeSource(books, created->kind, created->name, text);
        }
        views.make(*m_books);
        all.commit();
    }

    // The order of the members matters: the engine belongs to the server, and the cache uses the
    // engine. They are destroyed in reverse, the server last.
    Server m_server;
    Engine& m_engine;
    std::unique_ptr<Connection> m_books;
    TableCache m_theirs{m_engine, {}};
};

}  // namespace

void writeAnew(const QString& foreign, const QString& file, const QStringList& compared) {
    // The folder lies beside the target, so the move at the end stays within one file system. It
    // is deleted with all that is left in it, also after an error.
    const QTemporaryDir folder(file + u"-XXXXXX"_qs);
    // The object lives for this statement only. Its server is closed before the file is moved.
    Rewriting(folder.path()).run(foreign, compared);
    // QFile::rename doesn't replace a file, so an older one has to go first, and does so only
    // after the new one is complete.
    QFile::remove(file);
    if (!QFile::rename(QDir(folder.path()).filePath(books + u"_data.mdf"_qs), file))
        throw Error(ErrorKind::Storage, u"The file '%1' can't be written"_qs.arg(file));
}

}  // namespace sqlserver
