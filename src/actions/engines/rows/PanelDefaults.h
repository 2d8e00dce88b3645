// What the columns that stand on a panel hold by default, into every row.
#pragma once

#include "actions/engines/rows/Column.h"

inline void spreadPanelDefaults(const GridTable& grid, GridTable& rows, int lastRow) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        if (column.Default.isEmpty() || column.RowTops() < 1) continue;
        const Column target = Column::byName(rows, column.FieldName);
        for (int row = 1; row <= lastRow; ++row) target.set(row, column.Default);
    }
}
