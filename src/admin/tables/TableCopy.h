// Replaces rows of a table by those of the table of that name in another catalog of the same server. The two may be of
// different ages: the columns that both have travel, cast to the target's types.
#pragma once

#include "sqlserver/Connection.h"

// The conditions are SQL; an empty one means every row.
struct TableCopy {
    QString table;
    QString deleted = {};   // rows of the target that go first; "1=2" for none
    QString selected = {};  // rows of the source, in whose catalog it is read
    QString orderBy = {};
    bool keepsKeys = true;  // false: the target numbers the rows itself
};

bool hasTable(sqlserver::Connection& catalog, const QString& table);
QString allOf(const QStringList& conditions);  // joined by And, without empty ones

// One transaction, or part of the caller's. Answers the number of rows copied. A catalog is never its own source.
qint64 copyTable(sqlserver::Connection& source, sqlserver::Connection& target, const TableCopy& copy);
// What copyTable runs after deleting; "" when the tables share no column.
QString copyStatement(sqlserver::Connection& source, sqlserver::Connection& target, const TableCopy& copy);

// Copies rows that are about to be deleted into an archive table of the same catalog, and answers their number. Columns
// that only one of the tables has are left out. `id` replaces the rows' FactorId.
int archiveRows(sqlserver::Connection& books, const QString& table, const QString& archive, const QString& condition,
                const QString& id = {});
