/*
 * Opens the file of a catalog as a SQLite connection of its own and works on it as a whole: runs
 * statements, copies a complete database from another such connection, deletes the file. The
 * constructor leaves either a usable connection or an Error. Errors of later statements and copies
 * pass through fail, which adds the file's name. The static functions take paths; remove opens
 * connections itself, because SQLite's locks tell it whether the file may go or can only be
 * emptied.
 */
#include "sqlserver/catalogs/CatalogFile.h"

#include "sqlserver/engine/Functions.h"
#include "sqlserver/engine/SqliteError.h"

#include <sqlite3.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QScopeGuard>

#include <fcntl.h>
#include <unistd.h>

#include <thread>

namespace sqlserver {

CatalogFile::CatalogFile(const QString& path, const Settings& settings, Missing missing) {
    const int create = missing == Missing::IsCreated ? SQLITE_OPEN_CREATE : 0;
    const int code = sqlite3_open_v2(path.toUtf8(), &m_database, SQLITE_OPEN_READWRITE | create, nullptr);
    if (code != SQLITE_OK) {
        // SQLite hands out a connection even when opening fails. It is closed here because the
        // destructor doesn't run for an object whose constructor throws.
        sqlite3_close(m_database);
        const bool exists = QFile::exists(path);
        throw Error(ErrorKind::Storage, (exists ? QStringLiteral("The file '%1' can't be opened")
                                                : QStringLiteral("The file '%1' doesn't exist"))
                                            .arg(path));
    }
    sqlite3_busy_timeout(m_database, int(settings.busyTimeout.count()));
    // For the same reason the guard holds the connection until the constructor has come through.
    QScopeGuard closing([this] { sqlite3_close(m_database); });  // a damaged file fails here
    registerFunctions(m_database, settings.strict);
    if (!settings.durable) execute("PRAGMA synchronous=OFF");
    closing.dismiss();
}

CatalogFile::~CatalogFile() {
    sqlite3_close(m_database);
}

void CatalogFile::fail(int code) const {
    try {
        throwSqliteError(m_database, code, false);
    } catch (const Error& error) {
        throw ofFile(error, QString::fromUtf8(sqlite3_db_filename(m_database, "main")));
    }
}

void CatalogFile::execute(const char* text) {
    const int code = sqlite3_exec(m_database, text, nullptr, nullptr, nullptr);
    if (code != SQLITE_OK) fail(code);
}

// Gives the first column of the first row, and a null string if there is no row or the value is
// NULL. Further rows aren't fetched.
QString CatalogFile::value(const char* text) {
    sqlite3_stmt* statement = nullptr;
    int code = sqlite3_prepare_v2(m_database, text, -1, &statement, nullptr);
    if (code == SQLITE_OK) code = sqlite3_step(statement);
    QString result;
    if (code == SQLITE_ROW)
        result = QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(statement, 0)));
    sqlite3_finalize(statement);
    if (code != SQLITE_ROW && code != SQLITE_DONE) fail(code);
    return result;
}

void CatalogFile::copyFrom(CatalogFile& source) {
    sqlite3_backup* copy = sqlite3_backup_init(m_database, "main", source.m_database, "main");
    if (!copy) fail(sqlite3_errcode(m_database));
    int code = SQLITE_OK;
    // One step copies all pages. If another connection is in the way, the step is tried up to 100
    // times with pauses of 50 ms, so about 5 seconds besides the busy timeout.
    for (int waits = 0; waits < 100; ++waits) {
        code = sqlite3_backup_step(copy, -1);
        if (code != SQLITE_BUSY && code != SQLITE_LOCKED) break;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    // Finish frees the copy, so it comes before any throw. It reports no error when the last step
    // was merely busy, therefore the code of that step is looked at first.
    const int finished = sqlite3_backup_finish(copy);
    if (code != SQLITE_DONE) fail(code);
    if (finished != SQLITE_OK) fail(finished);
}

void CatalogFile::prepareForUse() {
    // WAL mode is stored in the file itself, so whoever opens the catalog later gets it without
    // asking.
    value("PRAGMA journal_mode=WAL");
    execute(
        "CREATE TABLE IF NOT EXISTS server_sources(kind TEXT, name TEXT COLLATE server, text TEXT, "
        "PRIMARY KEY(kind, name)) WITHOUT ROWID");
}

bool CatalogFile::isEmpty() {
    return value("SELECT count(*) FROM sqlite_master WHERE name NOT LIKE 'server[_]%' AND type = 'table'") == u"0";
}

QString CatalogFile::logPath(const QString& path) {
    const QFileInfo file(path);
    // Only the last ending goes: "Sales.2020.mdf" gives "Sales.2020_log.ldf".
    QString name = file.completeBaseName();
    if (name.endsWith(u"_data", Qt::CaseInsensitive)) name.chop(5);
    return file.dir().filePath(name + QStringLiteral("_log.ldf"));
}

void CatalogFile::remove(const QString& path, const Settings& settings) {
    if (!QFile::exists(path)) return;
    bool unused = false;
    {
        // With no timeout a file in use is reported at once. The block closes this connection
        // before the file is deleted or emptied below.
        Settings impatient = settings;
        impatient.busyTimeout = std::chrono::milliseconds(0);
        CatalogFile file(path, impatient);
        try {
            unused = file.value("PRAGMA journal_mode=DELETE") == u"delete";  // possible only for the last user
        } catch (const Error& error) {
            if (error.kind() != ErrorKind::Busy) unused = true;  // a damaged file can't be in use
        }
    }
    if (!unused) {
        // Copying an empty database over the file goes through SQLite's locks, so programs that
        // have it open see a database without tables and not a vanished file.
        CatalogFile empty(QStringLiteral(":memory:"), settings, Missing::IsCreated);
        CatalogFile(path, settings).copyFrom(empty);
        return;
    }
    QFile::remove(logPath(path));
    QFile::remove(path);  // removed last: as long as the main file is there, a later start can finish the deletion
}

void CatalogFile::removeUnfinished(const QString& path) {
    for (const char* part : {"", "-journal", "-wal", "-shm"}) QFile::remove(unfinished(path) + QLatin1String(part));
}

// SQLite locks a byte of the -shm file as long as a connection lasts, and of the file itself while it reads or writes.
bool CatalogFile::isOpenElsewhere(const QString& path) {
    // A missing file holds no lock. That is usual for the -shm file, which SQLite removes with the
    // last connection.
    for (const char* part : {"", "-shm"}) {
        const int file = ::open(QFile::encodeName(path + QLatin1String(part)), O_RDWR | O_CLOEXEC);
        if (file < 0) continue;
        struct flock lock = {};  // of all bytes
        lock.l_type = F_WRLCK;
        // F_GETLK takes no lock, it asks who would be in the way. Locks of this process itself are
        // not reported.
        const bool isLocked = fcntl(file, F_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
        ::close(file);
        if (isLocked) return true;
    }
    return false;
}

}  // namespace sqlserver
