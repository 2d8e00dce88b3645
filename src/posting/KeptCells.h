// Keeps what people typed into the voucher lines of documents that consist of such lines alone, for example opening
// balances. A save of all rows replaces the lines, but the form may lack a column for a cell, such as the cost centre.
#pragma once

#include "posting/PostedLine.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/GridTable.h"

// Fills cells that a new line lacks from an old line of the same account. Rows with a column ColumnNum tell which old
// line was theirs. `stored`: the old lines in their order.
void keepUnknownCells(PostedLines& lines, const GridTable& rows, TZyQuery& stored);
