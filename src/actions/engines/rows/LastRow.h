// The row that waits for typing at the end of a grid. A grid that was filled from the database ends without one.
#pragma once

#include "toolkit/table/UntouchedRow.h"

int lastRowInUse(const GridTable& grid);  // without the empty row that waits for typing, unless it is the only row

int rowToFill(GridTable& grid);     // the last row, or a new row if the last is in use
int takeRowAtEnd(GridTable& grid);  // as rowToFill(), and adds an empty row behind it
