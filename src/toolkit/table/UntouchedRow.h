// Is this the row that only waits for typing?
#pragma once

#include "toolkit/table/GridTable.h"

bool isUntouched(const GridTable& grid, int row);  // it holds only defaults, and values of the panel above the grid
