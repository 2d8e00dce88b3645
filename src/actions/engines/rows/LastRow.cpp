#include "actions/engines/rows/LastRow.h"

bool isUntouched(const GridTable& grid, int row) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString text = grid.cell(index, row).trimmed();
        if (column.RowTops() == 0 && !text.isEmpty() && text != column.Default.trimmed()) return false;
    }
    return true;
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
