// Opening balances, a payroll sheet or a receipt from several payers are nothing but voucher lines, and each save
// writes these anew. What the form has no column for stays with its line: a cost centre, say, or a column of the shop's
// own.
#pragma once

#include "posting/PostedLine.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/GridTable.h"

// `stored`: the old lines in their order. A line of another account takes nothing over. Where the rows have a column
// ColumnNum, each knows its own lines, and a new one takes nothing, either.
void keepUnknownCells(PostedLines& lines, const GridTable& rows, TZyQuery& stored);
