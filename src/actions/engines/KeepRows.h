// Keeps the rows that pass a test, in one pass and in their order, with their colours and flags.
#pragma once

#include "toolkit/table/GridTable.h"

// The test sees every row at its old number. A grid always has a row to type in: when none is kept it gets an empty
// one. Answers how many rows went.
int keepRows(GridTable& table, const std::function<bool(int row)>& keeps);
