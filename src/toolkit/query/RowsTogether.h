// Many new rows of a table. Each statement is a way to a server in the network and back, so it gets them all at once.
#pragma once

#include "toolkit/query/DualList.h"

#include <vector>

namespace sqlserver {
class Connection;
}

// Without their keys. Inside a transaction, since a row that is refused doesn't keep the others out.
void insertTogether(sqlserver::Connection& connection, const QString& charSetId, const QString& table,
                    const std::vector<TDualList>& records);
