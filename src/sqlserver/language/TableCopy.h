// A table with its rows, held in memory where no ROLLBACK reaches it.
#pragma once

#include "sqlserver/language/TableDefinition.h"

struct sqlite3_value;

namespace sqlserver {

class TableCopy {
public:
    TableCopy(Engine& engine, const TableInfo& table);

    void putBack(Engine& engine) const;  // in place of whatever has its name by now

private:
    QString m_name;  // with its schema, quoted
    TableDefinition m_definition;
    std::vector<std::shared_ptr<sqlite3_value>> m_values;  // row after row
};

}  // namespace sqlserver
