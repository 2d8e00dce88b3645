#include "sqlserver/engine/Statistics.h"

#include "sqlserver/engine/SqliteError.h"

#include <QScopeGuard>

#include <sqlite3.h>

namespace sqlserver {
namespace {

constexpr qint64 smallTable = 1000;  // every plan is good enough, and old figures would mislead when it grows
constexpr qint64 muchLarger = 4;

QHash<QString, qint64> countedRows(Engine& engine, const QString& schema) {
    QHash<QString, qint64> rows;
    Statement found = engine.prepare(
        QStringLiteral("SELECT 1 FROM %1.sqlite_master WHERE name = 'sqlite_stat1'").arg(quoted(schema)));
    if (!found.step()) return rows;
    // A figure begins with the number of rows.
    Statement figures = engine.prepare(
        QStringLiteral("SELECT tbl, max(CAST(stat AS INTEGER)) FROM %1.sqlite_stat1 GROUP BY tbl").arg(quoted(schema)));
    while (figures.step()) rows.insert(figures.text(0), figures.integer(1));
    return rows;
}

QStringList tablesOf(Engine& engine, const QString& schema) {
    QStringList tables;
    Statement rows = engine.prepare(
        QStringLiteral("SELECT DISTINCT tbl_name FROM %1.sqlite_master WHERE type = 'index'").arg(quoted(schema)));
    while (rows.step()) tables += rows.text(0);
    return tables;
}

// An index whose rows all have one value gets the figure of two. SQLite would else rather read the whole table, also
// when other values have come since: a list of the first cheques would read all lines of the ledger for each of them.
void expectSecondValue(Engine& engine, const QString& schema) {
    const QString single =
        QStringLiteral("CAST(stat AS INTEGER) >= %1 AND stat LIKE '% ' || CAST(stat AS INTEGER)").arg(smallTable);
    const QString figures = quoted(schema) + QStringLiteral(".sqlite_stat1");
    if (!engine.prepare(QStringLiteral("SELECT 1 FROM %1 WHERE %2").arg(figures, single)).step()) return;
    engine.execute(
        QStringLiteral("UPDATE %1 SET stat = rtrim(stat, '0123456789') || (CAST(stat AS INTEGER) / 2) WHERE %2")
            .arg(figures, single));
    // Reads the figures again. After ANALYZE sqlite_schema, newer versions of SQLite would go on avoiding the index.
    engine.execute(QStringLiteral("PRAGMA writable_schema=RESET"));
}

}  // namespace

void gatherStatistics(Engine& engine, const QString& schema, const QString& table) {
    // All rows are counted: from a sample of 400 SQLite concludes that a year has 401 lines.
    engine.execute(QStringLiteral("ANALYZE %1.%2").arg(quoted(schema), quoted(table)));
    expectSecondValue(engine, schema);
}

void gatherForNewIndex(Engine& engine, const QString& schema, const QString& table) {
    if (countedRows(engine, schema).contains(table)) gatherStatistics(engine, schema, table);
}

void refreshStatistics(Engine& engine, const QString& schema, const Settings& settings) {
    sqlite3_busy_timeout(engine.handle(), 0);
    const auto restore = qScopeGuard([&] { sqlite3_busy_timeout(engine.handle(), int(settings.busyTimeout.count())); });
    try {
        const QHash<QString, qint64> counted = countedRows(engine, schema);
        for (const QString& table : tablesOf(engine, schema)) {
            qint64 rows = 0;
            {
                Statement last =
                    engine.prepare(QStringLiteral("SELECT max(rowid) FROM %1.%2").arg(quoted(schema), quoted(table)));
                if (last.step()) rows = last.integer(0);
            }
            if (rows >= smallTable && rows > muchLarger * counted.value(table)) gatherStatistics(engine, schema, table);
        }
        // Older versions have left figures of one value.
        if (!counted.isEmpty()) expectSecondValue(engine, schema);
    } catch (const Error&) {  // another program writes: next time
    }
}

}  // namespace sqlserver
