/*
 * Decides where the databases live and makes the local ones ready. networkServer() answers an
 * address, or nothing when the local folder is to be used; openDatabases() then opens that folder
 * and attachStarterDatabases() fills it. The first run is guarded by a lock file and the marker
 * DatabasesAttached: the lock keeps two starts apart, and the marker, written last, lets later
 * starts skip the work.
 */
#include "shell/start/ServerHost.h"

#include "admin/backup/Backup.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/SettingsFile.h"
#include "sqlserver/catalogs/CatalogFile.h"
#include "toolkit/values/Texts.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>

namespace {

constexpr const char* databases[] = {"VOK",        "VOKSimple", "VOK86",    "Tolid86", "VOKOld",
                                     "VOKBarCode", "VOKBook",   "VOKDabir", "VOKDoc",  "VOKLetter",
                                     "VOKPChk",    "VOKSMS",    "VOKTel",   "VOKVisit"};

constexpr Phrase listMadeAnew{
    u"فهرست پایگاه‌های داده آسیب دیده بود و از نو ساخته شد. به دفاتر دست نخورده است. فایل قبلی: \u2066%1\u2069",
    u"The list of the databases was damaged and has been made anew. The books are untouched. The old file is now %1",
    u"كانت قائمة قواعد البيانات تالفة وأنشئت من جديد. لم تُمس الدفاتر. الملف القديم: \u2066%1\u2069"};

// Copies under another name first: a copy that breaks off is never taken for a database.
bool copyWhole(const QString& from, const QString& to) {
    const QString part = to + QStringLiteral(".part");
    // QFile::copy() doesn't overwrite, so a part left by an interrupted run would block each
    // further try.
    QFile::remove(part);
    // A copy takes over the permissions of its source; a write-protected starter file would
    // otherwise give a database that can't be written.
    return QFile::copy(from, part) && QFile::setPermissions(part, QFile::ReadOwner | QFile::WriteOwner) &&
           QFile::rename(part, to);
}

void logMissing(const QString& name) {
    // The marker is rewritten as a whole, so the earlier lines are read first and kept.
    QStringList lines = markerLines(Marker::MissingDatabases);
    lines << QStringLiteral("بانک اطلاعاتي پيدا نشد %1 [%2]")
                 .arg(name, QDateTime::currentDateTime().toString(QStringLiteral("yyyy-MM-dd HH:mm:ss")));
    setMarker(Marker::MissingDatabases, lines.join(QLatin1Char('\n')));
}

// NotSupplied means that the starter folder has no such data file, which is tolerated; Failed
// means that it has one but the copy didn't succeed.
enum class Attached { Yes, NotSupplied, Failed };

// Can be repeated after an interrupted run, since files already in the data folder are kept and
// not overwritten. For "VOKTel" they are VOKTel_data.mdf and VOKTel_log.ldf.
Attached attach(sqlserver::Server& server, const QDir& starter, const QString& name) {
    if (server.hasCatalog(name)) return Attached::Yes;
    const QDir folder(server.dataFolder());
    const QString data = name + QStringLiteral("_data.mdf"), log = name + QStringLiteral("_log.ldf");
    if (!folder.exists(data) && !copyWhole(starter.filePath(data), folder.filePath(data))) {
        logMissing(name);
        return starter.exists(data) ? Attached::Failed : Attached::NotSupplied;
    }
    if (!folder.exists(log)) copyWhole(starter.filePath(log), folder.filePath(log));
    if (server.hasCatalog(name)) return Attached::Yes;  // the server has found the catalog by the file's name
    server.connect()->run(sql("EXEC sp_attach_db @dbname = %u, @filename1 = %u, @filename2 = %u", name,
                              folder.filePath(data), folder.filePath(log)));
    return Attached::Yes;
}

std::unique_ptr<FileLock> lockStart() {
    // The folder must exist before a lock file can be made in it. The lock lasts as long as the
    // returned object.
    QDir().mkpath(dataRoot());
    return std::make_unique<FileLock>(dataRoot() + QStringLiteral("/first-run.lock"), FileLock::Others::AreWaitedFor);
}

// Not merely busy, or closed to this user.
bool isMalformed(const sqlserver::Error& error) {
    // Goes by the words of the message, so a change to these texts in the server library must be
    // followed here.
    return error.message().contains(QLatin1String("is damaged")) ||
           error.message().contains(QLatin1String("is no database"));
}

// Renames a damaged catalog file. Answers the new name; empty: the file couldn't be renamed.
QString setAside(const QString& file) {
    // For example, master_data.mdf becomes master_data.mdf.damaged-20240305-140709123. The
    // milliseconds keep names of quick repeats apart.
    const QString kept = file + QDateTime::currentDateTime().toString(QStringLiteral("'.damaged-'yyyyMMdd-HHmmsszzz"));
    if (!QFile::rename(file, kept)) return {};
    // These companions belong to the old file and must not lie beside its successor. Either may be
    // absent, so the results aren't looked at.
    for (const char* part : {"-wal", "-shm"}) QFile::rename(file + QLatin1String(part), kept + QLatin1String(part));
    return kept;
}

}  // namespace

std::optional<sqlserver::NetworkAddress> ServerHost::networkServer() {
    QString name = markerLines(Marker::ServerInstance).value(0).trimmed();
    // The client's marker counts only when no server instance is named and ClientLibrary isn't
    // set.
    if (name.isEmpty() && isSet(Marker::NetworkClient) && !isSet(Marker::ClientLibrary)) {
        name = markerLines(Marker::NetworkClient).value(0).trimmed();
    }
    // "(LOCAL)\X" also means the local folder, and MsdeServer does so whatever the name is.
    if (name.isEmpty() || name.startsWith(QLatin1String("(local)"), Qt::CaseInsensitive) || isSet(Marker::MsdeServer))
        return {};
    const bool fixed = isSet(Marker::FixedLogin);
    const Setting password = fixed                           ? Setting::FixedLoginPassword
                             : isSet(Marker::SecondPassword) ? Setting::ServerPasswordSecond
                                                             : Setting::ServerPassword;
    // Only the exact value "no" turns encryption off; a missing setting leaves it on. An empty
    // certificate is passed on for the caller to decide.
    return sqlserver::NetworkAddress{name, fixed ? setting(Setting::FixedLoginName) : QStringLiteral("sa"),
                                     setting(password),
                                     setting(QStringLiteral("server"), QStringLiteral("encrypted")) != u"no",
                                     setting(QStringLiteral("server"), QStringLiteral("certificate"))};
}

QString ServerHost::databaseFolder() {
    return dataRoot() + QStringLiteral("/databases");
}

std::unique_ptr<sqlserver::Server> ServerHost::openDatabases(bool holdsFirstRunLock) {
    const auto open = [] {
        return std::make_unique<sqlserver::Server>(databaseFolder(), sqlserver::Settings{.locate = mappedPath});
    };
    try {
        return open();
    } catch (const sqlserver::Error& error) {
        // Only a malformed file is worth repairing; other errors, such as a busy database, go to
        // the caller.
        if (!isMalformed(error)) throw;
    }
    // Taken only if the caller doesn't hold it, since a second lock on the same file could wait
    // for the first without end.
    const std::unique_ptr<FileLock> alone = holdsFirstRunLock ? nullptr : lockStart();
    try {
        return open();  // another program was quicker
    } catch (const sqlserver::Error& error) {
        const QString list = QDir(databaseFolder()).filePath(QStringLiteral("master_data.mdf"));
        // A list that another program has open must not be renamed under it; the error goes on to
        // the caller instead.
        if (!isMalformed(error) || sqlserver::CatalogFile::isOpenElsewhere(list)) throw;
        const QString kept = setAside(list);
        if (kept.isEmpty()) throw;
        // With the old list out of the way a new one is made. The message follows only when that
        // has succeeded.
        auto server = open();
        ShowInfoBox(listMadeAnew.text().arg(kept));
        return server;
    }
}

std::unique_ptr<FileLock> ServerHost::lockFirstRun() {
    return isSet(Marker::DatabasesAttached) ? nullptr : lockStart();
}

bool ServerHost::attachStarterDatabases(sqlserver::Server& server, const QString& from) {
    // Checked again under the lock: a start that waited in lockFirstRun() finds here that the
    // other one has done the work.
    if (isSet(Marker::DatabasesAttached)) return true;
    QList<Attached> results;
    // Goes through all names even after a failure, so that the log of missing databases is
    // complete.
    for (const char* name : databases) results << attach(server, QDir(from), QLatin1String(name));
    // Thirteen Yes and one NotSupplied are enough; a single Failed, or fourteen NotSupplied, is
    // not. The marker then stays unset and the next start tries again.
    if (results.contains(Attached::Failed) || !results.contains(Attached::Yes)) return false;
    // Now, while nobody works: making a database waits for every open transaction, and a backup's test must not.
    if (!server.hasCatalog(ScratchDatabase)) server.connect()->run(sql("Create Database %i", ScratchDatabase));
    // Set last, so that an interruption anywhere above leads to another full pass, in which
    // catalogs already attached count as Yes.
    setMarker(Marker::DatabasesAttached, QStringLiteral("بانکهاي اطلاعاتي پيوست گرديد\n"));
    return true;
}
