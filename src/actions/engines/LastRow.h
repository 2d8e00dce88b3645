// The row that waits for typing at the end of a grid. A grid that was filled from the database ends without one.
#pragma once

#include "toolkit/table/GridTable.h"

bool isUntouched(const GridTable& grid, int row);  // it holds only defaults, and values of the panel above the grid

// The row that a command may fill: the last one, or a new one when that is in use. An empty row follows it.
int takeRowAtEnd(GridTable& grid);
