/*
 * Holds a copy of a window's cells and values, so that they can be overwritten under one name and
 * put back afterwards. The constructor takes the copy from up to two tables and from FormInfo, and
 * names() lists what it holds. overwrite() changes the window but not the copy, so restore() can
 * follow it any number of times.
 */
#include "TypedValues.h"

TypedValues::TypedValues(CommandWindow& window, const QStringList& variables) : m_window(window) {
    // Row 0 and column 0 are left out, so the cell of row n is at n - 1 in its list: a table with
    // a row count of 4 gives lists of 3.
    for (size_t index = 0; index < m_rows.size(); ++index) {
        const GridTable* table = tables()[index];
        if (!table) continue;
        m_rows[index] = {{}, table->rowCount(), table->currentRow()};
        for (int column = 1; column < table->columnCount(); ++column) {
            QStringList cells;
            for (int row = 1; row < table->rowCount(); ++row) cells << table->cell(column, row);
            m_rows[index].cells[table->column(column).FieldName] = cells;
        }
    }
    QStringList names = variables;
    const TZyColumnList& header = window.FormInfo.MasterColumn;
    for (int column = 0; column < header.columnCount(); ++column) names << "Master." + header.column(column).FieldName;
    for (const QString& name : names) m_values[name] = window.FormInfo.GetValue(name);
}

std::array<GridTable*, 2> TypedValues::tables() const {
    return {m_window.FormInfo.Grid, m_window.memoryRows()};
}

QStringList TypedValues::names() const {
    QStringList names = m_values.keys() + m_rows[0].cells.keys() + m_rows[1].cells.keys();
    names.removeDuplicates();
    return names;
}

void TypedValues::restore() const {
    for (size_t index = 0; index < m_rows.size(); ++index) {
        GridTable* table = tables()[index];
        const Rows& rows = m_rows[index];
        // A table that was absent at the start has no cells here and is left alone. For the others
        // the row count comes first, so that rows added or removed since then don't shift or lack
        // a place.
        if (!table || rows.cells.isEmpty()) continue;
        table->setRowCount(rows.count);
        for (const auto& [field, cells] : rows.cells.asKeyValueRange())
            for (int row = 1; row < rows.count; ++row) table->SetByField(field, row, cells[row - 1]);
        table->placeCursor(table->currentCol(), rows.current);
    }
    for (const auto& [name, value] : m_values.asKeyValueRange()) m_window.FormInfo.SetValue(name, value);
}

void TypedValues::overwrite(const QString& name, const QString& text) const {
    // A name that is both a value and a column is changed as a value only.
    if (m_values.contains(name)) return m_window.FormInfo.SetValue(name, text);
    for (GridTable* table : tables())
        for (int row = 1; table && row < table->rowCount(); ++row) table->SetByField(name, row, text);
}
