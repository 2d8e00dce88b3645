#include "actions/engines/rows/LastRow.h"

int rowToFill(GridTable& grid) {
    if (!isUntouched(grid, grid.rowCount() - 1)) grid.AppendRow();
    return grid.rowCount() - 1;
}

int takeRowAtEnd(GridTable& grid) {
    const int row = rowToFill(grid);
    grid.AppendRow();
    return row;
}
