// What the commands share that move values between records and cells.
#pragma once

#include "forms/entry/engines/Splits.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/GridTable.h"

void takeStored(GridTable& grid, int column, int row, const QString& stored);  // a bit becomes a tick
// Each pair names a field of the grid and one of the record. Without a record the cells are emptied.
void takeFields(GridTable& grid, int row, const std::vector<NamePair>& map, const TZyQuery* record);
