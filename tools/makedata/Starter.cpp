#include "Starter.h"

#include "Contents.h"
#include "Schema.h"
#include "UpdateScript.h"
#include "forms/FormWriter.h"

#include <QDateTime>
#include <QDir>

namespace {

struct Database {
    const char* name;
    const char* schema;    // folder below schema/
    const char* contents;  // folder with its rows, empty: none
};

// The company comes before the main catalog: forms are checked against its tables and options.
constexpr Database databases[] = {
    {"VOKSimple", "company", "company"},  // the first company
    {"VOKTmp", "company", ""},            // backups are restored into it
    {"VOKOld", "old", ""},
    {"VOK", "main", "main"},
};

void writeForms(sqlserver::Server& server, const QDir& folder) {
    const auto main = server.connect(QStringLiteral("VOK"));
    const auto company = server.connect(QStringLiteral("VOKSimple"));
    FormWriter writer(*main, *company, folder.filePath(QStringLiteral("shared/columns.rows")));
    for (const QString& each : {folder.path(), folder.filePath(QStringLiteral("../reports"))})
        for (const QString& file : filesBelow(each, QStringLiteral("*.form"))) writer.write(readForm(file, each));
    writer.checkNames();
}

void build(sqlserver::Server& server, const QDir& text, const Database& database) {
    const QString name = QLatin1String(database.name);
    server.connect()->run(QStringLiteral("CREATE DATABASE ") + sqlserver::identifier(name));
    const auto connection = server.connect(name);
    sqlserver::Transaction transaction(*connection);
    runScripts(*connection, text.filePath(QStringLiteral("schema/") + QLatin1String(database.schema)));
    if (name == QLatin1String("VOK")) writeForms(server, text.filePath(QStringLiteral("forms")));
    if (*database.contents) fillFromFolder(*connection, text.filePath(QLatin1String(database.contents)));
    transaction.commit();
}

}  // namespace

void buildStarter(sqlserver::Server& server, const QString& textFolder) {
    try {
        for (const Database& database : databases) build(server, QDir(textFolder), database);
        const QString edition = QDateTime::currentDateTimeUtc().toString(Qt::ISODate);
        const auto company = server.connect(QStringLiteral("VOKSimple"));
        QFile update(server.dataFolder() + QStringLiteral("/Update DB.sql"));
        if (update.open(QFile::WriteOnly))
            update.write(updateScript(textFolder + QStringLiteral("/schema/company"), *company, edition).toUtf8());
        company->run(noteEdition(edition));
    } catch (...) {
        for (const Database& database : databases) {
            const QString name = QLatin1String(database.name);
            if (server.hasCatalog(name))
                server.connect()->run(QStringLiteral("DROP DATABASE ") + sqlserver::identifier(name));
        }
        throw;
    }
}
