/*
 * Tells whether a row still holds nothing of its own, by comparing its trimmed cells with their
 * columns' defaults.
 */
#include "toolkit/table/UntouchedRow.h"

bool isUntouched(const GridTable& grid, int row) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString text = grid.cell(index, row).trimmed();
        if (column.RowTops() == 0 && !text.isEmpty() && text != column.Default.trimmed()) return false;
    }
    return true;
}

bool waitsForTyping(const GridTable& grid, int row) {
    if (row == 0 || row != grid.rowCount() - 1 || grid.Readonly || !grid.AdvOptions.testFlag(CanExtend)) return false;
    if (isUntouched(grid, row)) return true;
    // Other texts than the defaults don't settle it yet: if a column must be filled, IsEmptyRow
    // decides; if none must, the row counts as used.
    for (int index = 1; index < grid.columnCount(); ++index)
        if (!grid.column(index).IsNull) return grid.IsEmptyRow(row);
    return false;
}
