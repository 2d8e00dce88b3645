// The system's own tables, each a query over what SQLite and the list of catalogs know.
#pragma once

#include "sqlserver/engine/Engine.h"

namespace sqlserver {

// Nothing when `name` isn't one of them; "sys.databases" and "information_schema.columns" come with their owner.
std::shared_ptr<const TableInfo> systemTable(const QString& schema, const QString& name, const QString& dataFolder);

// Which number an object has in them; it depends on the name only.
qint32 objectNumber(std::string_view name);

}  // namespace sqlserver
