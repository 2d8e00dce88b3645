/*
 * Maps SQLite's result codes to an Error, and an Error to the number that T-SQL scripts expect.
 * throwSqliteError chooses the kind by the primary code or, for codes without a translation, by
 * the message and by whether the statement was running. errorNumber later finds the number from
 * that kind and from words in the message. The texts of the first table are therefore input for
 * the second: a changed wording can change the number.
 */
#include "sqlserver/engine/SqliteError.h"

#include "sqlserver/LongReading.h"

#include <sqlite3.h>

#include <cerrno>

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

struct Numbered {
    ErrorKind kind;
    const char* words;  // in the message
    int number;
};

// The first match counts. Empty words fit every message, so such a line must be the last of its
// kind. A Conversion error with "Divide by zero" gets 8134, one without any of the listed words
// 245.
constexpr Numbered numbers[] = {
    {ErrorKind::Constraint, "UNIQUE constraint", 2627},
    {ErrorKind::Constraint, "NOT NULL constraint", 515},
    {ErrorKind::Constraint, "IDENTITY_INSERT", 544},
    {ErrorKind::Conversion, "Divide by zero", 8134},
    {ErrorKind::Conversion, "more than one row", 512},
    {ErrorKind::Conversion, "too large", 8115},
    {ErrorKind::Conversion, "too long", 8152},
    {ErrorKind::Conversion, "is no date", 241},
    {ErrorKind::Conversion, "", 245},
    {ErrorKind::Name, "no table", 208},
    {ErrorKind::Name, "no column", 207},
    {ErrorKind::Name, "no procedure", 2812},
    {ErrorKind::Syntax, "", 102},
    {ErrorKind::Busy, "", 1222},
    {ErrorKind::Storage, "disk is full", 1105},
    {ErrorKind::Storage, "", 823},
};

// SQLite calls a full disk an I/O error where it can't enlarge the index of the latest changes, and a file that can't
// be opened where it can't make one beside the database.
int primaryCode(sqlite3* database, int code) {
    // The low byte is the primary code, the rest tells the details: 778, a failed write, is 10 + 3
    // * 256 and becomes SQLITE_IOERR.
    const int primary = code & 0xFF, reason = sqlite3_system_errno(database);
    const bool isOfSystem = primary == SQLITE_IOERR || primary == SQLITE_CANTOPEN;
    return isOfSystem && (reason == ENOSPC || reason == EDQUOT) ? SQLITE_FULL : primary;
}

}  // namespace

int errorNumber(const Error& error) {
    for (const Numbered& known : numbers)
        if (known.kind == error.kind() && error.message().contains(QLatin1String(known.words))) return known.number;
    // For Constraint and Name errors with none of the listed words, as these kinds have no line
    // with empty words.
    return 50000;
}

void throwSqliteError(sqlite3* database, int code, bool running) {
    // An interrupted statement isn't reported as an Error but as a GivenUp, before the tables are
    // asked.
    if ((code & 0xFF) == SQLITE_INTERRUPT) throw GivenUp();
    // Copied at once, because the next call on the connection may overwrite SQLite's buffer.
    const QString message = QString::fromUtf8(sqlite3_errmsg(database));
    const int primary = primaryCode(database, code);
    for (const Translation& known : translations) {
        if (known.code == primary) throw Error(known.kind, known.text ? QLatin1String(known.text) : message);
    }
    const bool nameMissing =
        message.startsWith(QStringLiteral("no such")) || message.startsWith(QStringLiteral("ambiguous"));
    // While running, the message isn't looked at. At preparation, "no such" and "ambiguous" point
    // to a name, the rest to the syntax.
    throw Error(running ? ErrorKind::Conversion : nameMissing ? ErrorKind::Name : ErrorKind::Syntax, message);
}

Error ofFile(const Error& error, const QString& file) {
    // The kind and the old words stay, so errorNumber still recognizes the error. Both arguments
    // go in at one time: a "%2" in the message isn't taken for a placeholder.
    return {error.kind(), QStringLiteral("%1: '%2'").arg(error.message(), file)};
}

QString quoted(QStringView name) {
    // A quote within the name is doubled: a"b becomes "a""b".
    return u'"' + name.toString().replace(u'"', QStringLiteral("\"\"")) + u'"';
}

}  // namespace sqlserver
