// Copies rows into the same table of another catalog on the server, or into an archive table. The tables may be of
// different ages: only columns that both have are copied.
#pragma once

#include "sqlserver/Connection.h"

struct TableCopy {
    QString table;
    QString deleted = {};   // condition for rows of the target that are deleted first; "": all; "1=2": none
    QString selected = {};  // condition for rows of the source that are copied; "": all
    QString orderBy = {};
    bool keepsKeys = true;  // false: the target numbers the rows itself
};

bool hasTable(sqlserver::Connection& catalog, const QString& table);
QString allOf(const QStringList& conditions);  // conditions joined by And; empty ones are left out

// Deletes and copies rows in one transaction, or as a part of the caller's. Returns the number of copied rows. Throws
// if both catalogs are the same.
qint64 copyTable(sqlserver::Connection& source, sqlserver::Connection& target, const TableCopy& copy);
// SQL that copies the rows, but deletes none; "" if the tables share no column. Other tables in the condition
// `selected` are those of the catalog that runs the SQL, unless they are named with their own.
QString copyStatement(sqlserver::Connection& source, sqlserver::Connection& target, const TableCopy& copy);

// Copies rows into an archive table of the same books, as far as it has their columns, and returns their number. `id`:
// FactorId of the copies; "": the rows' own.
int archiveRows(sqlserver::Connection& books, const QString& table, const QString& archive, const QString& condition,
                const QString& id = {});
