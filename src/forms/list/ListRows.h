// Whole rows between the grid and the memory table. Both have the same columns, and share their texts: no cell is
// copied letter by letter, and no name is looked up inside a loop.
#pragma once

#include "actions/engines/rows/BulkWrite.h"
#include "forms/list/ListCall.h"

void copyRow(const GridTable& source, int from, GridTable& target, int to);  // cells and colour
// The grid gets the memory table's rows that pass the test. The table keeps all.
enum class Colors { Left, Taken };
void showKeptRows(const ListCall& call, const std::function<bool(int row)>& keeps, Colors colors = Colors::Left);
void shadeNotSummed(GridTable& grid, int firstRow = 1);

// The memory table becomes the grid's rows and is emptied; from then on the list works in the grid.
void moveMemoryToGrid(const ListCall& call);
