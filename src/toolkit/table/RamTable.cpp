/*
 * Fills a table in memory from another grid and gives its rows back. Assign drops the old columns
 * first, then takes over the source's columns before its rows.
 */
#include "toolkit/table/RamTable.h"

TRamTable::TRamTable(int columns, int rows) : GridTable(TableKind::RamTable) {
    for (int index = 0; index < columns; ++index) addColumn();
    setRowCount(rows);
}

void TRamTable::Assign(const GridTable& source) {
    clearColumns();
    for (int index = 0; index < source.columnCount(); ++index) addColumn().Assign(source.column(index));
    copyRows(source, false);
}

// A row equal to rowCount() goes below the last one; an index beyond that or below 0 changes
// nothing.
void TRamTable::AppRow(int row, const GridTable& defaults) {
    if (row < 0 || row > rowCount()) return;
    insertRow(row, RowState());
    for (int index = 1; index < std::min(columnCount(), defaults.columnCount()); ++index)
        setCell(index, row, defaults.column(index).Default);
}

void TRamTable::copyTo(GridTable& grid) const {
    grid.copyRows(*this, true);
}
