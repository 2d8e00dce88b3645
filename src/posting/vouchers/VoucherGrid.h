// Replaces a document's rows in a voucher's grid by its new lines, after the document was opened from there and saved.
#pragma once

#include "toolkit/table/GridTable.h"

// `rasidNum`, `rasidNumNew`: ids of the document before and after the save. The document was opened from the grid's
// current row.
void RefreshGridFromDocument(int objectNum, int rasidNum, int rasidNumNew, int sanadNum, GridTable* grid);
