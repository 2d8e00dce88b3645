// Voucher lines of opening balances, payroll sheets and receipts are written anew by each save. Cells that the form has
// no column for, such as a cost centre or a shop's own column, are taken over from the old lines.
#pragma once

#include "posting/PostedLine.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/GridTable.h"

// `stored`: the old lines in their order. A new line takes over cells only from an old line of the same account, and
// where the rows have a column ColumnNum, only from its own row's line.
void keepUnknownCells(PostedLines& lines, const GridTable& rows, TZyQuery& stored);
