// The Transact-SQL that makes a table again, on another server or from a file that somebody else made. It is put
// together from names, types and plain values; no expression of the file's own gets into it.
#pragma once

#include "sqlserver/language/TableDefinition.h"

namespace sqlserver {

// The default of a column, in SQLite's dialect, as Transact-SQL: a number, a text, getdate() or newid(). Empty: it is
// worked out in another way.
QString plainDefault(const QString& value);

QString nameList(const QStringList& names);  // [a],[b]
QString createTableText(const QString& name, const TableDefinition& definition);
QStringList createIndexTexts(Engine& engine, const TableInfo& table);  // in the order in which they were made

}  // namespace sqlserver
