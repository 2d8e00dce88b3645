/*
 * Detaches a grid's face while many cells change, and counts or clears its data rows.
 */
#include "actions/engines/rows/BulkWrite.h"

BulkWrite::BulkWrite(GridTable& table) : m_table(table), m_face(table.face()) {
    if (m_face) m_face->closeEditor(false);
    table.setFace(nullptr);
}

BulkWrite::~BulkWrite() {
    m_table.setFace(m_face);
    m_table.refresh();
    m_table.placeCursor(m_table.currentCol(), m_table.currentRow());
}

int dataRowCount(const GridTable& table) {
    // Row 0 isn't counted. A single row counts if a cell from column 1 on has text, or in any
    // memory table.
    if (table.rowCount() != 2 || table.kind() == TableKind::RamTable) return std::max(0, table.rowCount() - 1);
    for (int index = 1; index < table.columnCount(); ++index)
        if (!table.cell(index, 1).isEmpty()) return 1;
    return 0;
}

void emptyGrid(GridTable& grid) {
    const BulkWrite writing(grid);
    grid.setRowCount(2);
    grid.ClearAll();
    grid.setRowState(1, {});
}
