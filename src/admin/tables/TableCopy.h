// Copies rows between tables of the same name in two catalogs of a server. The tables may be of different ages: columns
// that both have are copied, cast to the target's types.
#pragma once

#include "sqlserver/Connection.h"

// The conditions are SQL; an empty one means every row.
struct TableCopy {
    QString table;
    QString deleted = {};   // rows of the target that are deleted first; "1=2" for none
    QString selected = {};  // rows of the source that are copied; runs in the source's catalog
    QString orderBy = {};
    bool keepsKeys = true;  // false: the target numbers the rows itself
};

bool hasTable(sqlserver::Connection& catalog, const QString& table);
QString allOf(const QStringList& conditions);  // conditions joined by And; empty ones are left out

// Copies rows in one transaction, or as a part of the caller's. Returns the number of copied rows. Throws if both
// catalogs are the same.
qint64 copyTable(sqlserver::Connection& source, sqlserver::Connection& target, const TableCopy& copy);
// SQL that copyTable() runs after deleting; "" if the tables share no column.
QString copyStatement(sqlserver::Connection& source, sqlserver::Connection& target, const TableCopy& copy);

// Copies rows that are about to be deleted into an archive table of the same catalog, and answers their number. Columns
// that only one of the tables has are left out. `id` replaces the rows' FactorId.
int archiveRows(sqlserver::Connection& books, const QString& table, const QString& archive, const QString& condition,
                const QString& id = {});
