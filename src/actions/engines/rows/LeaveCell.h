// The exit script of a cell, run as when the user leaves it. The cursor stays there.
#pragma once

#include "toolkit/table/GridTable.h"

inline void leaveCell(GridTable& grid, int index, int row) {
    TZyColumn& column = grid.column(index);
    grid.placeCursor(column.RealCol(), row);
    if (!column.OnExitColumn) return;
    column.ActionName = QStringLiteral("OnExitColumn");
    const int record = grid.rowId(row);
    const QString answer = column.OnExitColumn(column, column.RealCol(), row);
    if (grid.rowId(row) == record) grid.setShown(index, row, answer);
}
