// Reads the rows that db-lib holds into a result set, as the same texts that the embedded server gives.
#pragma once

#include "sqlserver/ResultSet.h"

#include <functional>

struct tds_dblib_dbprocess;

namespace sqlserver {

// `table`: where the rows can be written back, or empty. Stops early when the line reports an error.
// `betweenRows` may throw.
ResultSet readTdsRows(tds_dblib_dbprocess* process, const QString& table, const std::function<void()>& betweenRows);

}  // namespace sqlserver
