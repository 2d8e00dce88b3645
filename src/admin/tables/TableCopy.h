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
    bool keepsKeys = true;  // else the target numbers the rows itself
};

bool hasTable(sqlserver::Connection& catalog, const QString& table);
QString allOf(const QStringList& conditions);  // those that aren't empty, joined by And

// One transaction, or part of the caller's. Answers the number of rows copied. A catalog is never its own source.
qint64 copyTable(sqlserver::Connection& source, sqlserver::Connection& target, const TableCopy& copy);
// What copyTable runs after deleting; "" when the tables share no column.
QString copyStatement(sqlserver::Connection& source, sqlserver::Connection& target, const TableCopy& copy);

// Into a table of the same catalog that keeps what is deleted. Columns that only one of them has, such as somebody's
// own, stay behind. Answers the number of rows. `id` takes the place of their FactorId.
int archiveRows(sqlserver::Connection& books, const QString& table, const QString& archive, const QString& condition,
                const QString& id = {});
