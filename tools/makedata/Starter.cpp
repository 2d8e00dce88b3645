#include "Starter.h"

#include "Contents.h"
#include "FormWriter.h"
#include "Schema.h"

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

QStringList writeForms(sqlserver::Server& server, const QDir& folder) {
    const auto main = server.connect(QStringLiteral("VOK"));
    const auto company = server.connect(QStringLiteral("VOKSimple"));
    FormWriter writer(*main, *company, folder.filePath(QStringLiteral("shared/columns.rows")));
    for (const QString& name : folder.entryList({QStringLiteral("*.form")}, QDir::Files, QDir::Name))
        writer.write(readForm(folder.filePath(name)));
    return writer.missingForms();
}

}  // namespace

QStringList buildStarter(sqlserver::Server& server, const QString& textFolder) {
    const QDir text(textFolder);
    QStringList missing;
    for (const Database& database : databases) {
        const QString name = QLatin1String(database.name);
        server.connect()->run(QStringLiteral("CREATE DATABASE %1").arg(sqlserver::identifier(name)));
        const auto connection = server.connect(name);
        sqlserver::Transaction transaction(*connection);
        runScripts(*connection, text.filePath(QStringLiteral("schema/") + QLatin1String(database.schema)));
        if (name == QLatin1String("VOK")) missing = writeForms(server, text.filePath(QStringLiteral("forms")));
        if (*database.contents) fillFromFolder(*connection, text.filePath(QLatin1String(database.contents)));
        transaction.commit();
    }
    return missing;
}
