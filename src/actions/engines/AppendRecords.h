// Records of a query become rows at the end of a grid: behind those in use, and an empty one follows them.
#pragma once

#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Amount.h"

struct AppendRule {
    QStringList multiplied = {};  // fields that are taken `factor` times
    Amount factor = {};
};

// A data column takes the field of its name, a calculated "…D1" the field without that ending. A field that the
// records lack is an error before anything is written.
void appendRecords(GridTable& grid, TZyQuery& records, const AppendRule& rule = {});
