// Opens the connection and hands on: statements to StatementCache, tables to TableCache, files to Catalogs.
#include "sqlserver/engine/Engine.h"

#include "sqlserver/LongReading.h"
#include "sqlserver/catalogs/CatalogFile.h"
#include "sqlserver/catalogs/Catalogs.h"
#include "sqlserver/engine/Functions.h"
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/engine/StatementCache.h"
#include "sqlserver/engine/TableCache.h"

#include <sqlite3.h>

#include <QDir>

namespace sqlserver {
namespace {

// The longest time for which schemaGeneration() answers without looking for changes from outside.
constexpr int schemaCheckMilliseconds = 100;
constexpr int stepsBetweenQuestions = 500'000;  // some hundredths of a second

// Called by SQLite in the midst of a statement, which ends when the answer isn't 0.
int isGivenUp(void* handle) {
    // Lets a statement be stopped only while nothing is being written. The question to readsOn()
    // comes last, after both reasons to carry on have been ruled out.
    auto* const database = static_cast<sqlite3*>(handle);
    // Autocommit is off inside a transaction. Stopping a statement there could cost the work done
    // before it.
    if (!sqlite3_get_autocommit(database)) return 0;
    // Outside a transaction a single statement may still be writing. A SELECT that runs at the
    // same time on this connection must not be the cause of its end, so all statements are looked
    // through.
    for (sqlite3_stmt* each = sqlite3_next_stmt(database, nullptr); each; each = sqlite3_next_stmt(database, each))
        if (sqlite3_stmt_busy(each) && !sqlite3_stmt_readonly(each)) return 0;
    return !readsOn();
}

struct CloseDatabase {
    void operator()(sqlite3* database) const { sqlite3_close(database); }
};
using Database = std::unique_ptr<sqlite3, CloseDatabase>;

// SQLite counts the memory that it uses, and each allocation waits for that counter. Nobody reads it. Only the first
// database of a process can switch it off.
void forgoMemoryStatistics() {
    // The static variable makes the call happen once per process. SQLite accepts such settings
    // only before it is initialized, so this must run before the first open; the result is
    // ignored.
    [[maybe_unused]] static const int once = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);
}

Database openMaster(const QString& folder, const Settings& settings) {
    forgoMemoryStatistics();
    if (!QDir().mkpath(folder)) {
        throw Error(ErrorKind::Storage, QStringLiteral("The folder '%1' can't be created").arg(folder));
    }
    const QString path = QDir(folder).absoluteFilePath(QStringLiteral("master_data.mdf"));
    // Must come before the opening below, which has no SQLITE_OPEN_CREATE and would fail if the
    // file were missing.
    CatalogFile(path, settings, CatalogFile::Missing::IsCreated).prepareForUse();
    sqlite3* database = nullptr;
    const int code = sqlite3_open_v2(path.toUtf8(), &database, SQLITE_OPEN_READWRITE, nullptr);
    // Takes the handle before the code is checked, because SQLite usually hands one out even when
    // opening fails, and it has to be closed then too.
    Database owner(database);
    if (code != SQLITE_OK) throwSqliteError(database, code, false);
    sqlite3_busy_timeout(database, int(settings.busyTimeout.count()));
    sqlite3_extended_result_codes(database, 1);
    // Comes before any statement is prepared on this connection, since SQLite resolves functions
    // and collations while it compiles.
    registerFunctions(database, settings.strict);
    sqlite3_progress_handler(database, stepsBetweenQuestions, isGivenUp, database);
    return owner;
}

}  // namespace

struct Engine::State {
    State(Engine& engine, const QString& folder, const Settings& settings)
        : database(openMaster(folder, settings)),
          statements(database.get()),
          tables(engine, QDir(folder).absolutePath()),
          catalogs(engine, folder, settings),
          strict(settings.strict) {}

    // Declared first and therefore destroyed last: sqlite3_close refuses to close a connection
    // that still has prepared statements.
    Database database;
    StatementCache statements;
    TableCache tables;
    Catalogs catalogs;
    bool strict;
    // How many begin() calls are open. SQLite itself sees a single transaction, from the first of
    // them to the last commit().
    int depth = 0;
    // Raised by noteSchemaChange(), so whoever remembers a former number can tell that tables or
    // sources may have changed since.
    qint64 generation = 1;
    QElapsedTimer sinceSchemaCheck;
};

Engine::Engine(const QString& dataFolder, const Settings& settings)
    : m_state(std::make_unique<State>(*this, dataFolder, settings)) {
    execute(QStringLiteral("PRAGMA temp_store=MEMORY"));
    if (!settings.durable) execute(QStringLiteral("PRAGMA main.synchronous=OFF"));
    // Not done while State is built: until its constructor has returned, m_state is null, and a
    // call to prepare() or execute() would go through it.
    m_state->catalogs.open();
}

Engine::~Engine() = default;

sqlite3* Engine::handle() const {
    return m_state->database.get();
}

Statement Engine::prepare(const QString& text) {
    return {m_state->statements.take(text), this};
}

void Engine::execute(const QString& text) {
    Statement statement = prepare(text);
    while (statement.step()) continue;
}

void Engine::release(PreparedStatement* prepared) {
    m_state->statements.giveBack(prepared);
}

// If SQLite has ended the transaction by itself, the depth must follow. Otherwise the next begin()
// would merely count up, and the statements after it would run without a transaction.
void Engine::fail(int sqliteCode) {
    // Some failures, a full disk for one, end the whole transaction.
    if (sqlite3_get_autocommit(handle())) m_state->depth = 0;
    throwSqliteError(handle(), sqliteCode, true);
}

// Both steps belong together: a new number tells others that their knowledge is old, and the
// emptied cache makes the next table() call read afresh.
void Engine::noteSchemaChange() {
    ++m_state->generation;
    m_state->tables.forgetAll();
}

qint64 Engine::changes() const {
    return sqlite3_changes64(handle());
}
qint64 Engine::lastIdentity() const {
    return sqlite3_last_insert_rowid(handle());
}

QString Engine::schemaOf(const QString& catalog) {
    return m_state->catalogs.schemaOf(catalog);
}
QStringList Engine::catalogs() const {
    return m_state->catalogs.names();
}
bool Engine::hasCatalog(const QString& catalog) const {
    // master is the connection's main file and is answered here, without asking Catalogs.
    return catalog.compare(u"master", Qt::CaseInsensitive) == 0 || m_state->catalogs.find(catalog);
}
void Engine::createCatalog(const QString& name) {
    m_state->catalogs.create(name);
}
void Engine::dropCatalog(const QString& name) {
    m_state->catalogs.drop(name);
}
void Engine::attachFile(const QString& name, const QString& file) {
    m_state->catalogs.add(name, file);
}
void Engine::detach(const QString& name) {
    m_state->catalogs.forget(name);
}
void Engine::setOnline(const QString& name, bool online) {
    m_state->catalogs.setOnline(name, online);
}
void Engine::renameCatalog(const QString& name, const QString& newName) {
    m_state->catalogs.rename(name, newName);
}
void Engine::backup(const QString& name, const QString& file) {
    m_state->catalogs.backup(name, file);
}
void Engine::restore(const QString& name, const QString& file, const QHash<QString, QString>& moves) {
    m_state->catalogs.restore(name, file, moves);
}
void Engine::shrink(const QString& name) {
    m_state->catalogs.shrink(name);
}

const TableInfo* Engine::table(const QString& catalog, QStringView name) {
    // A name with # is a temporary table. It is looked up in SQLite's temp schema whatever the
    // catalog is, and the catalog isn't resolved at all.
    return m_state->tables.find(name.startsWith(u'#') ? QStringLiteral("temp") : schemaOf(catalog), name);
}

// Looks for changes by others at most once in 100 milliseconds, so these may be noticed that much
// later. Changes made through this engine count at once, as noteSchemaChange() raises the number
// directly.
qint64 Engine::schemaGeneration() {
    QElapsedTimer& timer = m_state->sinceSchemaCheck;
    if (timer.isValid() && timer.elapsed() < schemaCheckMilliseconds) return m_state->generation;
    timer.start();
    if (m_state->tables.changedOutside()) noteSchemaChange();
    return m_state->generation;
}

void Engine::storeSource(const QString& catalog, const QString& kind, const QString& name, const QString& text) {
    // A schema name can't be a bound parameter, so it is quoted into the text, while kind, name
    // and text are bound.
    Statement row = prepare(
        QStringLiteral("INSERT OR REPLACE INTO %1.server_sources VALUES(?1, ?2, ?3)").arg(quoted(schemaOf(catalog))));
    row.bind(1, kind);
    row.bind(2, name);
    row.bind(3, text);
    row.step();
    noteSchemaChange();
}

std::optional<QString> Engine::source(const QString& catalog, const QString& kind, QStringView name) {
    Statement row = prepare(QStringLiteral("SELECT text FROM %1.server_sources WHERE kind = ?1 AND name = ?2")
                                .arg(quoted(schemaOf(catalog))));
    row.bind(1, kind);
    row.bind(2, name.toString());
    // No row gives no value, which callers can tell from a source whose text is empty.
    if (!row.step()) return {};
    return row.text(0);
}

void Engine::dropSource(const QString& catalog, const QString& kind, const QString& name) {
    Statement row = prepare(
        QStringLiteral("DELETE FROM %1.server_sources WHERE kind = ?1 AND name = ?2").arg(quoted(schemaOf(catalog))));
    row.bind(1, kind);
    row.bind(2, name);
    row.step();
    noteSchemaChange();
}

void Engine::begin() {
    // Locks at once: a counter that is read inside belongs to this program until the end. Compiled anew each time: a
    // kept statement would lock only the catalogs that were open when it was made.
    if (m_state->depth == 0) {
        // Stands before BEGIN, and only the outermost begin() gets here.
        m_state->catalogs.makeRoom();
        const int code = sqlite3_exec(handle(), "BEGIN IMMEDIATE", nullptr, nullptr, nullptr);
        if (code != SQLITE_OK) fail(code);
    }
    // Reached only if BEGIN succeeded or a transaction was already open, so a failed start leaves
    // the depth as it was.
    ++m_state->depth;
}

void Engine::commit() {
    if (m_state->depth == 0)
        throw Error(ErrorKind::Syntax, QStringLiteral("COMMIT has no corresponding BEGIN TRANSACTION"));
    // Only the outermost level writes: after two begin() calls the first commit() just lowers the
    // depth from 2 to 1, and the second runs COMMIT. If that throws, the depth isn't lowered here,
    // and a transaction that is still open can be rolled back.
    if (m_state->depth == 1) execute(QStringLiteral("COMMIT"));
    --m_state->depth;
}

// Ends all levels at once, however deep they are, and does nothing without a transaction.
void Engine::rollback() {
    if (m_state->depth == 0) return;
    m_state->depth = 0;
    // SQLite may have rolled back by itself after an error; a ROLLBACK without a transaction would
    // then fail.
    if (!sqlite3_get_autocommit(handle())) execute(QStringLiteral("ROLLBACK"));
    // Tables created or altered inside the transaction are gone again, so what the cache learned
    // about them no longer holds.
    noteSchemaChange();
}

bool Engine::isStrict() const {
    return m_state->strict;
}

int Engine::transactionDepth() const {
    return m_state->depth;
}

}  // namespace sqlserver
