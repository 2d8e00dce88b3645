// Update of a voucher window after a document that was opened from it is saved again: the document's new lines replace
// its old rows, without reading the whole voucher.
#pragma once

#include "toolkit/table/GridTable.h"

// `rasidNum`, `rasidNumNew`: the document's ids before and after the save. The grid's current row is the line from
// which the document was opened.
void RefreshGridFromDocument(int objectNum, int rasidNum, int rasidNumNew, int sanadNum, GridTable* grid);
