// Between SQLite's C interface and ours: errors and names.
#pragma once

#include "sqlserver/Error.h"

struct sqlite3;

namespace sqlserver {

// Turns what SQLite reports into an Error. `running`: the statement had been prepared already, so a plain error comes
// from one of the functions.
[[noreturn]] void throwSqliteError(sqlite3* database, int code, bool running);

int errorNumber(const Error& error);                    // as scripts know it from ERROR_NUMBER()
Error ofFile(const Error& error, const QString& file);  // the error with the file's name

QString quoted(QStringView name);  // "name" for SQLite's dialect

}  // namespace sqlserver
