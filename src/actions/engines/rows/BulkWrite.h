// Filling and emptying a grid as a whole.
#pragma once

#include "toolkit/table/GridTable.h"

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

int dataRowCount(const GridTable& table);  // a grid always has one row; an empty one doesn't count
void emptyGrid(GridTable& grid);           // down to that row
