// The exit script of a cell, run as when the user leaves it. The cursor stays there.
#pragma once

#include "toolkit/table/SelectionProtocol.h"

#include <QScopedValueRollback>

inline void leaveCell(GridTable& grid, int index, int row) {
    TZyColumn& column = grid.column(index);
    grid.placeCursor(column.RealCol(), row);
    if (!column.OnExitColumn) return;
    column.ActionName = QStringLiteral("OnExitColumn");
    const int record = grid.rowId(row);
    const QString answer = column.OnExitColumn(column, column.RealCol(), row);
    if (grid.rowId(row) == record) grid.setShown(index, row, answer);
}

// As the user would type it.
inline void typeInto(GridTable& grid, int index, int row, const QString& text) {
    const QScopedValueRollback left(leftCell(),
                                    std::optional(LeftCell{.changed = true, .before = grid.cell(index, row)}));
    grid.setCell(index, row, text);
    leaveCell(grid, index, row);
}
