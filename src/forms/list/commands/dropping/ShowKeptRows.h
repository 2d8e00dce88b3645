// Filters that read the memory table and write to the screen.
#pragma once

#include "forms/list/ListRows.h"

// The grid gets the texts of the memory table's rows that pass the test, without their colours. The table keeps all.
inline void showKeptRows(const ListCall& call, const std::function<bool(int row)>& keeps) {
    GridTable& grid = call.grid();
    const TRamTable& memory = call.memory();
    call.list.rowsReplaced();
    emptyGrid(grid);
    const BulkWrite writing(grid);
    for (int row = 1, shown = 0; row < memory.rowCount(); ++row) {
        if (!keeps(row)) continue;
        grid.setRowCount(++shown + 1);
        for (int index = 1; index < memory.columnCount(); ++index) grid.setShown(index, shown, memory.cell(index, row));
    }
}
