// A voucher window shows the lines of a document that was opened from it and saved again: its old rows go, the new
// lines take their place, without reading the whole voucher.
#pragma once

#include "toolkit/table/GridTable.h"

// `rasidNum`, `rasidNumNew`: the document's ids before and after; the grid's current row is the line it was opened
// from.
void RefreshGridFromDocument(int objectNum, int rasidNum, int rasidNumNew, int sanadNum, GridTable* grid);
