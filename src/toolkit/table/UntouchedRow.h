// Is this the row that only waits for typing?
#pragma once

#include "toolkit/table/GridTable.h"

// true: the row holds only defaults, and values of the panel above the grid
bool isUntouched(const GridTable& grid, int row);
// The open last row, also when it was given a number or what it repeats: it is neither printed nor exported.
bool waitsForTyping(const GridTable& grid, int row);
