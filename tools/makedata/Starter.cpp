#include "Starter.h"

#include "Contents.h"
#include "Schema.h"
#include "UpdateScript.h"
#include "forms/FormWriter.h"

#include <QCryptographicHash>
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

QString digest(const QByteArray& content) {
    return QString::fromLatin1(QCryptographicHash::hash(content, QCryptographicHash::Md5).toHex().first(12));
}

QString buildMoment() {
    const qint64 given = qEnvironmentVariable("SOURCE_DATE_EPOCH").toLongLong();  // the same build twice is the same
    return (given > 0 ? QDateTime::fromSecsSinceEpoch(given, Qt::UTC) : QDateTime::currentDateTimeUtc())
        .toString(Qt::ISODate);
}

// Its first line tells the program whether it has anything new, also for the forms, which lie beside it.
void writeUpdate(sqlserver::Server& server, const QDir& text) {
    const auto company = server.connect(QStringLiteral("VOKSimple"));
    const QString script = updateScript(text.filePath(QStringLiteral("schema/company")), *company);
    QByteArray formTexts;
    for (const char* folder : {"forms", "reports"})
        for (const QString& file : filesBelow(text.filePath(QLatin1String(folder)), QStringLiteral("*")))
            formTexts += readText(file).toUtf8();
    const Edition books{buildMoment(), digest(script.toUtf8())}, forms{books.moment, digest(formTexts)};
    QFile update(server.dataFolder() + QStringLiteral("/Update DB.sql"));
    if (update.open(QFile::WriteOnly))
        update.write(QStringLiteral("-- Edition %1 %2 %3 brings an older company database up to date.\n")
                         .arg(books.moment, books.content, forms.content)
                         .append(script)
                         .toUtf8());
    company->run(noteEdition(QStringLiteral("BooksEdition"), books));
    server.connect(QStringLiteral("VOK"))->run(noteEdition(QStringLiteral("FormsEdition"), forms));
}

}  // namespace

void buildStarter(sqlserver::Server& server, const QString& textFolder) {
    try {
        for (const Database& database : databases) build(server, QDir(textFolder), database);
        writeUpdate(server, QDir(textFolder));
    } catch (...) {
        for (const Database& database : databases) {
            const QString name = QLatin1String(database.name);
            if (server.hasCatalog(name))
                server.connect()->run(QStringLiteral("DROP DATABASE ") + sqlserver::identifier(name));
        }
        throw;
    }
}
