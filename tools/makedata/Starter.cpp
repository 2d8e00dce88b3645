#include "Starter.h"

#include "Contents.h"
#include "Schema.h"
#include "UpdateScript.h"
#include "admin/update/Editions.h"
#include "forms/FormWriter.h"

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

// "books 7 SUM": what was changed last has the highest number.
int numberOf(const QString& name, const QDir& text) {
    int number = 0;
    for (const SourceLine& line : readLines(text.filePath(QStringLiteral("edition.txt"))))
        if (line.text.startsWith(name + u' ')) number = std::max(number, line.text.section(u' ', 1, 1).toInt());
    return number;
}

// Its first line tells the program whether it has anything new, also for the forms, which lie beside it. An earlier
// program that still runs when this one is installed notes the line's third to fifth word in the books: those must be
// no numbers.
void writeUpdate(sqlserver::Server& server, const QDir& text) {
    const auto company = server.connect(QStringLiteral("VOKSimple"));
    const int books = numberOf(QStringLiteral("books"), text), forms = numberOf(QStringLiteral("forms"), text);
    QFile update(server.dataFolder() + QStringLiteral("/Update DB.sql"));
    if (update.open(QFile::WriteOnly))
        update.write(
            QStringLiteral("-- Editions of books, forms: %1 %2 (brings an older company database up to date)\n")
                .arg(books)
                .arg(forms)
                .append(updateScript(text.filePath(QStringLiteral("schema/company")), *company))
                .toUtf8());
    noteEdition(*company, Edition::Books, books);
    noteEdition(*server.connect(QStringLiteral("VOK")), Edition::Forms, forms);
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
