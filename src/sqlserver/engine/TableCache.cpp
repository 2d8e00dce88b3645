/*
 * Answers what a table or view looks like and remembers it until the schema changes. find compares
 * SQLite's schema_version with the one its entries were read under, and on a difference retires
 * them all. A missing entry comes from the system tables or else from read, which asks SQLite and
 * adds what it doesn't know about types. The cache owns the results and callers get plain
 * pointers, which is why outdated entries are kept for a while.
 */
#include "sqlserver/engine/TableCache.h"

#include "sqlserver/engine/Functions.h"
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/engine/SystemTables.h"

#include <sqlite3.h>

namespace sqlserver {
namespace {

bool isAutomatic(sqlite3* database, const TableInfo& table, const QString& column) {
    int automatic = 0;
    // If the call fails, `automatic` stays 0 and the column counts as an ordinary one.
    sqlite3_table_column_metadata(database, table.schema.toUtf8(), table.name.toUtf8(), column.toUtf8(), nullptr,
                                  nullptr, nullptr, nullptr, &automatic);
    return automatic != 0;
}

}  // namespace

const TableInfo* TableCache::find(const QString& schema, QStringView name) {
    // Asked on every call, also for a known table, so a change made by another program is noticed.
    const qint64 now = version(schema);
    Schema& known = m_schemas[schema];
    // One changed table makes all entries of the schema outdated, as the version doesn't tell
    // which it was.
    if (known.version != now) retire(std::exchange(known, {now, {}}));
    const QString key = name.toString().toCaseFolded();
    const auto table = known.tables.constFind(key);
    // The entry may be null: a name that wasn't found is remembered too, until the version
    // changes.
    if (table != known.tables.constEnd()) return table->get();
    // First: somebody may have put a table of such a name into a file.
    auto info = systemTable(schema, name.toString(), m_dataFolder);
    if (!info) info = read(schema, name.toString());
    // Looked up again instead of using `known`: reading runs statements through the engine, and
    // the reference wouldn't survive a change of m_schemas.
    return m_schemas[schema].tables.insert(key, std::move(info))->get();
}

void TableCache::forgetAll() {
    for (Schema& schema : m_schemas) retire(std::move(schema));
    m_schemas.clear();
}

// Keeps pointers from find usable beyond a schema change, but not without limit: the 51st set
// pushes out the oldest. Empty sets are left out, so they don't use up places.
void TableCache::retire(Schema schema) {
    constexpr size_t kept = 50;
    if (schema.tables.isEmpty()) return;
    m_retired.push_back(std::move(schema));
    if (m_retired.size() > kept) m_retired.pop_front();
}

// Changes nothing itself. The entries are retired by the next find.
bool TableCache::changedOutside() {
    for (auto schema = m_schemas.begin(); schema != m_schemas.end(); ++schema)
        if (schema->version != version(schema.key())) return true;
    return false;
}

qint64 TableCache::version(const QString& schema) {
    Statement statement = m_engine.prepare(QStringLiteral("PRAGMA %1.schema_version").arg(quoted(schema)));
    return statement.step() ? statement.integer(0) : 0;
}

std::shared_ptr<const TableInfo> TableCache::read(const QString& schema, const QString& name) {
    const QString master = schema == u"temp" ? QStringLiteral("sqlite_temp_master") : QStringLiteral("sqlite_master");
    Statement found = m_engine.prepare(
        QStringLiteral("SELECT name, type FROM %1.%2 WHERE type IN ('table', 'view') AND name = ?1 COLLATE %3")
            .arg(quoted(schema), master, QLatin1String(textCollation)));
    // The collation decides what is equal, and the name in the result is the stored spelling, not
    // the one asked for.
    found.bind(1, name);
    if (!found.step()) return {};

    auto table = std::make_shared<TableInfo>();
    table->schema = schema;
    table->name = found.text(0);
    table->view = found.text(1) == u"view";

    // Returned without columns, so that it still counts as existing.
    if (table->view && !isReadable(*table)) return table;
    Statement rows =
        m_engine.prepare(QStringLiteral("PRAGMA %1.table_info(%2)").arg(quoted(schema), quoted(table->name)));
    while (rows.step()) {
        Column column;
        column.name = rows.text(1);
        column.declaredType = rows.text(2);
        const bool isKey = rows.integer(5) != 0;
        if (column.declaredType.compare(u"INTEGER", Qt::CaseInsensitive) == 0) {
            column.declaredType = QStringLiteral("int");
            // A key declared as INTEGER isn't enough; SQLite must also report it as AUTOINCREMENT.
            column.identity = isKey && !table->view && isAutomatic(m_engine.handle(), *table, column.name);
        }
        if (const auto type = parseType(column.declaredType)) column.type = type->type;
        // The column isn't appended yet, so the size is its index: 0 for the first.
        if (column.identity) table->identityColumn = int(table->columns.size());
        // Key columns count as not nullable even where the table doesn't say NOT NULL.
        table->nullable.push_back(!isKey && rows.integer(3) == 0);
        table->columns.push_back(column);
    }
    if (table->view) addViewTypes(*table);
    return table;
}

// A view whose tables are gone has no columns any more, but it can still be dropped. The statement is compiled anew:
// one from the cache would tell of the time when it was made.
bool TableCache::isReadable(const TableInfo& view) {
    const QByteArray text = QStringLiteral("SELECT 1 FROM %1.%2").arg(quoted(view.schema), quoted(view.name)).toUtf8();
    sqlite3_stmt* statement = nullptr;
    const int code = sqlite3_prepare_v2(m_engine.handle(), text, -1, &statement, nullptr);
    // After an error the handle is null, and finalizing that does nothing.
    sqlite3_finalize(statement);
    return code == SQLITE_OK;
}

// SQLite doesn't know the types of a view's computed columns; the language keeps them beside its text.
void TableCache::addViewTypes(TableInfo& view) {
    const QString catalog = view.schema == u"main" ? QStringLiteral("master") : view.schema;
    const auto stored = m_engine.source(catalog, QStringLiteral("types"), view.name);
    if (!stored) return;
    const QStringList types = stored->split(u'\n');
    // Line i belongs to column i. If the two differ in number, the surplus is ignored.
    for (qsizetype i = 0; i < std::min(types.size(), qsizetype(view.columns.size())); ++i) {
        Column& column = view.columns[size_t(i)];
        const auto type = parseType(types[i]);
        // A line that is no type leaves the column as SQLite described it.
        if (!type) continue;
        column.declaredType = types[i];
        column.type = type->type;
    }
}

// The first column with that name, whatever its case, or -1. The lengths are compared first
// because that is cheaper.
int TableInfo::columnIndex(QStringView wanted) const {
    for (size_t i = 0; i < columns.size(); ++i) {
        if (columns[i].name.size() == wanted.size() && wanted.compare(columns[i].name, Qt::CaseInsensitive) == 0) {
            return int(i);
        }
    }
    return -1;
}

}  // namespace sqlserver
