// The exit script of a cell, run as when the user leaves it. The cursor stays there.
#pragma once

#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"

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

// For the exit script of a cell: typing goes on there, not in the next cell.
inline void goOnIn(GridTable& grid, int col, int row) {
    if (TableFace* face = grid.face()) face->closeEditor(false);
    grid.placeCursor(col, row);
    typedKeys().taken = true;
}

// To the next cell that can be typed.
inline void goToCellBehind(GridTable& grid, int col, int row) {
    while (const TZyColumn* next = grid.ColumnByCol(++col))
        if (!next->ReadOnly && !next->MoveOnly) return grid.placeCursor(col, row);
}

// As the user would type it.
inline void typeInto(GridTable& grid, int index, int row, const QString& text) {
    const QScopedValueRollback left(leftCell(),
                                    std::optional(LeftCell{.changed = true, .before = grid.cell(index, row)}));
    grid.setCell(index, row, text);
    leaveCell(grid, index, row);
}
