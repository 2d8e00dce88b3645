// The row that waits for typing at the end of a grid. A grid that was filled from the database ends without one.
#pragma once

#include "toolkit/table/UntouchedRow.h"

int lastRowInUse(const GridTable& grid);  // not the one that waits, unless it is the only one

int rowToFill(GridTable& grid);     // the last one, or a new one when that is in use
int takeRowAtEnd(GridTable& grid);  // the same, and an empty row follows it
