#include "actions/engines/rows/LastRow.h"

int lastRowInUse(const GridTable& grid) {
    const int last = grid.rowCount() - 1;
    return last > 1 && isUntouched(grid, last) ? last - 1 : last;
}

int rowToFill(GridTable& grid) {
    if (!isUntouched(grid, grid.rowCount() - 1)) grid.AppendRow();
    return grid.rowCount() - 1;
}

int takeRowAtEnd(GridTable& grid) {
    const int row = rowToFill(grid);
    grid.AppendRow();
    return row;
}
