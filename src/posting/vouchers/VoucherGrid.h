// Update of a voucher window after a document that was opened from it is saved again: the document's new lines replace
// its old rows, without reading the whole voucher.
#pragma once

#include "toolkit/table/GridTable.h"

// `rasidNum`, `rasidNumNew`: ids of the document before and after the save. The document was opened from the grid's
// current row.
void RefreshGridFromDocument(int objectNum, int rasidNum, int rasidNumNew, int sanadNum, GridTable* grid);
