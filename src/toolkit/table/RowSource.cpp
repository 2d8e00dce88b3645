/*
 * Shows a long list as record numbers, whose texts are read from the source only on demand. The
 * table holds one source at a time, so rows that still depend on it get texts of their own before
 * it is dropped.
 */
#include "toolkit/table/RowSource.h"

#include "toolkit/table/GridStore.h"

void GridTable::Store::readRow(TableRow& row) {
    row.cells = QStringList(sourceColumns);
    for (int column = 1; column < sourceColumns; ++column) row.cells[column] = source->text(row.record, column);
    // Comes last, since the loop needs the record number to ask the source.
    row.record = TableRow::read;
}

void GridTable::Store::readSource() {
    if (!source) return;
    for (TableRow& row : rows)
        if (row.record != TableRow::read) readRow(row);
    source.reset();
}

void GridTable::Store::show(GridTable& table, int firstRow, int records, std::shared_ptr<RowSource> from) {
    if (!table.closeEditor(true)) return;
    Store& store = *table.m_store;
    if (table.rowCount() < firstRow) table.setRowCount(firstRow);
    // Rows from firstRow on are cut before readSource, which would otherwise read texts for rows
    // about to go. The new source and column count follow it, as readRow still needs the old ones.
    store.rows.resize(size_t(firstRow));
    store.readSource();
    store.source = std::move(from);
    store.sourceColumns = table.columnCount();
    store.rows.resize(size_t(firstRow + records));
    for (int record = 0; record < records; ++record) {
        TableRow& row = store.rows[size_t(firstRow + record)];
        row.id = ++store.lastId;
        row.record = record;
    }
    store.rowsMoved();
    table.placeCursor(1, table.m_row);
    table.notifyRows();
}
