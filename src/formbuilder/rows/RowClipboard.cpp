/*
 * Keeps the texts of ticked rows in one list shared by all grids. Copying replaces it, while
 * pasting only reads it, so the same rows can be pasted repeatedly.
 */
#include "formbuilder/rows/RowClipboard.h"

#include "toolkit/table/GridTable.h"

namespace {

QList<QStringList> copied;

}  // namespace

void CopySelectedRows(const GridTable& grid) {
    copied.clear();
    for (const int row : grid.dataRows()) {
        if (grid.GetByField(u"Selected", row).trimmed().isEmpty()) continue;
        QStringList cells;
        for (int index = 1; index < grid.columnCount(); ++index) cells += grid.cell(index, row);
        copied += cells;
    }
}

void PasteCopiedRows(GridTable& grid) {
    int row = std::max(1, grid.currentRow());
    for (const QStringList& cells : std::as_const(copied)) {
        grid.AppRow(row);
        // Columns beyond the copied ones get an empty text.
        for (int index = 1; index < grid.columnCount(); ++index) grid.setShown(index, row, cells.value(index - 1));
        ++row;
    }
}
