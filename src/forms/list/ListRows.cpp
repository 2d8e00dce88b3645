/*
 * Carries rows from the memory table to the grid: either those that pass a test, with the table
 * left as it is, or all of them, after which the table is emptied. Both ways first tell the window
 * that its rows are replaced, then empty the grid and fill it under a BulkWrite. Cells are copied
 * from column 1 on.
 */
#include "forms/list/ListRows.h"

#include "actions/engines/rows/Column.h"
#include "toolkit/values/Texts.h"

namespace {

// The opening lines of a new year take their dates from elsewhere.
void leaveOutDates(GridTable& grid, ListState& state) {
    // The state flag ends both loops. With dates in columns 2 and 5 and the title of column 5, row
    // 1 loses both dates and row 2 keeps its own. If no date column has the title, every row loses
    // its dates and the flag stays on.
    for (int row = 1; row < grid.rowCount() && state.SetDateNewYear; ++row) {
        for (int index = 1; index < grid.columnCount() && state.SetDateNewYear; ++index) {
            if (grid.column(index).ColumnType != EtDate) continue;
            grid.setShown(index, row, {});
            if (!sameName(grid.column(index).Title, state.NewYearDateTitle)) continue;
            state.SetDateNewYear = false;
            state.NewYearDateTitle.clear();
        }
    }
}

void copyCells(const GridTable& source, int from, GridTable& target, int to) {
    for (int index = 1; index < source.columnCount(); ++index) target.setShown(index, to, source.cell(index, from));
}

}  // namespace

void copyRow(const GridTable& source, int from, GridTable& target, int to) {
    copyCells(source, from, target, to);
    target.setRowColor(to, source.rowState(from).Color);
}

void showKeptRows(const ListCall& call, const std::function<bool(int row)>& keeps, Colors colors) {
    GridTable& grid = call.grid();
    call.list.rowsReplaced();
    emptyGrid(grid);
    const BulkWrite writing(grid);
    int shown = 0;
    for (const int row : call.memory().dataRows()) {
        if (!keeps(row)) continue;
        // Row 0 counts too: the third kept row makes the count 4 and is written to row 3.
        grid.setRowCount(++shown + 1);
        (colors == Colors::Taken ? copyRow : copyCells)(call.memory(), row, grid, shown);
    }
}

void shadeNotSummed(GridTable& grid, int firstRow) {
    const Column mark = Column::byField(grid, u"NotSum");
    for (int row = firstRow; mark.exists() && row < grid.rowCount(); ++row)
        if (mark.text(row) == notSummedMark) grid.setRowColor(row, notSummedColor);
}

void moveMemoryToGrid(const ListCall& call) {
    GridTable& grid = call.grid();
    call.list.rowsReplaced();
    emptyGrid(grid);
    const BulkWrite writing(grid);
    const bool onlySumsAreColoured = grid.fieldIndex(u"NotSum") >= 0;
    if (call.memory().rowCount() > 1) grid.copyRows(call.memory(), !onlySumsAreColoured);
    shadeNotSummed(grid);
    leaveOutDates(grid, call.state);
    grid.placeCursor(1, call.state.SelRow);
    // Comes after the copying, which reads these rows. Row 0 stays.
    call.memory().setRowCount(1);
    call.state.RDataBreak = true;
}
