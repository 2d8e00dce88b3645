#include "shell/start/ServerHost.h"

#include "admin/backup/Backup.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/SettingsFile.h"
#include "toolkit/values/Texts.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>

namespace {

constexpr const char* databases[] = {"VOK",        "VOKSimple", "VOK86",    "Tolid86", "VOKOld",
                                     "VOKBarCode", "VOKBook",   "VOKDabir", "VOKDoc",  "VOKLetter",
                                     "VOKPChk",    "VOKSMS",    "VOKTel",   "VOKVisit"};

// Copies under another name first: a copy that breaks off is never taken for a database.
bool copyWhole(const QString& from, const QString& to) {
    const QString part = to + QStringLiteral(".part");
    QFile::remove(part);
    return QFile::copy(from, part) && QFile::setPermissions(part, QFile::ReadOwner | QFile::WriteOwner) &&
           QFile::rename(part, to);
}

void logMissing(const QString& name) {
    QStringList lines = markerLines(Marker::MissingDatabases);
    lines << QStringLiteral("بانک اطلاعاتي پيدا نشد %1 [%2]")
                 .arg(name, QDateTime::currentDateTime().toString(QStringLiteral("yyyy-MM-dd HH:mm:ss")));
    setMarker(Marker::MissingDatabases, lines.join(QLatin1Char('\n')));
}

enum class Attached { Yes, NotSupplied, Failed };

Attached attach(sqlserver::Server& server, const QDir& starter, const QString& name) {
    if (server.hasCatalog(name)) return Attached::Yes;
    const QDir folder(server.dataFolder());
    const QString data = name + QStringLiteral("_data.mdf"), log = name + QStringLiteral("_log.ldf");
    if (!folder.exists(data) && !copyWhole(starter.filePath(data), folder.filePath(data))) {
        logMissing(name);
        return starter.exists(data) ? Attached::Failed : Attached::NotSupplied;
    }
    if (!folder.exists(log)) copyWhole(starter.filePath(log), folder.filePath(log));
    if (server.hasCatalog(name)) return Attached::Yes;  // found by its file's name
    server.connect()->run(sql("EXEC sp_attach_db @dbname = %u, @filename1 = %u, @filename2 = %u", name,
                              folder.filePath(data), folder.filePath(log)));
    return Attached::Yes;
}

}  // namespace

std::optional<sqlserver::NetworkAddress> ServerHost::networkServer() {
    QString name = markerLines(Marker::ServerInstance).value(0).trimmed();
    if (name.isEmpty() && isSet(Marker::NetworkClient) && !isSet(Marker::ClientLibrary)) {
        name = markerLines(Marker::NetworkClient).value(0).trimmed();
    }
    if (name.isEmpty() || name.startsWith(QLatin1String("(local)"), Qt::CaseInsensitive) || isSet(Marker::MsdeServer))
        return {};
    const bool fixed = isSet(Marker::FixedLogin);
    const Setting password = fixed                           ? Setting::FixedLoginPassword
                             : isSet(Marker::SecondPassword) ? Setting::ServerPasswordSecond
                                                             : Setting::ServerPassword;
    return sqlserver::NetworkAddress{name, fixed ? setting(Setting::FixedLoginName) : QStringLiteral("sa"),
                                     setting(password),
                                     setting(QStringLiteral("server"), QStringLiteral("encrypted")) != u"no",
                                     setting(QStringLiteral("server"), QStringLiteral("certificate"))};
}

QString ServerHost::databaseFolder() {
    return dataRoot() + QStringLiteral("/databases");
}

std::unique_ptr<QLockFile> ServerHost::lockFirstRun() {
    if (isSet(Marker::DatabasesAttached)) return {};
    QDir().mkpath(dataRoot());
    auto lock = std::make_unique<QLockFile>(dataRoot() + QStringLiteral("/first-run.lock"));
    lock->setStaleLockTime(0);  // stale only when its program is gone
    lock->lock();
    return lock;
}

bool ServerHost::attachStarterDatabases(sqlserver::Server& server, const QString& from) {
    if (isSet(Marker::DatabasesAttached)) return true;
    QList<Attached> results;
    for (const char* name : databases) results << attach(server, QDir(from), QLatin1String(name));
    if (results.contains(Attached::Failed) || !results.contains(Attached::Yes)) return false;
    // Now, while nobody works: making a database waits for every open transaction, and a backup's test must not.
    if (!server.hasCatalog(ScratchDatabase)) server.connect()->run(sql("Create Database %i", ScratchDatabase));
    setMarker(Marker::DatabasesAttached, QStringLiteral("بانکهاي اطلاعاتي پيوست گرديد\n"));
    return true;
}
