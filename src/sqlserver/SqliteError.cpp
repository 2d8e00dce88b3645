/*
 * Turns a failed SQLite call into an Error whose kind callers can act on, and helps with names and
 * messages around it. A code found in the table gives the kind and mostly a plainer text; for
 * others the moment of failure and SQLite's message decide.
 */
#include "sqlserver/SqliteError.h"

#include <sqlite3.h>

namespace sqlserver {
namespace {

struct Translation {
    int code;  // the primary one
    ErrorKind kind;
    const char* text;  // nullptr: SQLite's own says it better
};

constexpr Translation translations[] = {
    {SQLITE_BUSY, ErrorKind::Busy, "The database is busy: another program is writing to it. Try again"},
    {SQLITE_LOCKED, ErrorKind::Busy, "The database is busy with another statement of this program"},
    {SQLITE_CONSTRAINT, ErrorKind::Constraint, nullptr},
    {SQLITE_FULL, ErrorKind::Storage, "The disk is full"},
    {SQLITE_READONLY, ErrorKind::Storage, "The database file can't be written"},
    {SQLITE_CANTOPEN, ErrorKind::Storage, "The database file can't be opened"},
    {SQLITE_CORRUPT, ErrorKind::Storage, "The database file is damaged"},
    {SQLITE_NOTADB, ErrorKind::Storage, "The file is no database"},
    {SQLITE_IOERR, ErrorKind::Storage, nullptr},
    {SQLITE_NOMEM, ErrorKind::Storage, "There isn't enough memory"},
    {SQLITE_TOOBIG, ErrorKind::Storage, "The value is too large"},
    {SQLITE_MISMATCH, ErrorKind::Conversion, "A value doesn't fit the type of its column"},
};

}  // namespace

void throwSqliteError(sqlite3* database, int code, bool running) {
    const QString message = QString::fromUtf8(sqlite3_errmsg(database));
    for (const Translation& known : translations) {
        // Extended codes carry the primary one in their low byte: 787, a broken foreign key, is 19
        // there, SQLITE_CONSTRAINT.
        if (known.code == (code & 0xFF)) throw Error(known.kind, known.text ? QLatin1String(known.text) : message);
    }
    const bool nameMissing =
        message.startsWith(QStringLiteral("no such")) || message.startsWith(QStringLiteral("ambiguous"));
    // What fails while a statement runs is put down to its values; before that, to a missing or
    // ambiguous name or else to the syntax.
    throw Error(running ? ErrorKind::Conversion : nameMissing ? ErrorKind::Name : ErrorKind::Syntax, message);
}

Error ofFile(const Error& error, const QString& file) {
    return {error.kind(), QStringLiteral("%1: '%2'").arg(error.message(), file)};
}

// Quotes a name for SQLite, with inner quotes doubled: a"b becomes "a""b".
QString quoted(QStringView name) {
    return u'"' + name.toString().replace(u'"', QStringLiteral("\"\"")) + u'"';
}

}  // namespace sqlserver
