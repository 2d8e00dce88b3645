// Whole rows between the grid and the memory table. Both have the same columns, and share their texts: no cell is
// copied letter by letter, and no name is looked up inside a loop.
#pragma once

#include "forms/list/ListCall.h"

// While it lives the grid hears nothing of single cells; afterwards it shows them all at once.
class BulkWrite {
public:
    explicit BulkWrite(GridTable& table);
    ~BulkWrite();
    BulkWrite(const BulkWrite&) = delete;
    BulkWrite& operator=(const BulkWrite&) = delete;

private:
    GridTable& m_table;
    TableFace* m_face;
};

int dataRows(const GridTable& table);  // a grid always has one row; an empty one doesn't count
void emptyGrid(GridTable& grid);       // down to that row
void copyRow(const GridTable& source, int from, GridTable& target, int to);  // cells and colour
void shadeNotSummed(GridTable& grid, int firstRow = 1);

// The memory table becomes the grid's rows and is emptied; from then on the list works in the grid.
void moveMemoryToGrid(const ListCall& call);
