/*
 * Keeps a value above the grid in step with its copies in the rows. One function writes a value to
 * the panel column and down the rows, the other sets each such column's default anew for a row
 * whose cell is empty. Both have the panel load as their last step, since it is to show what was
 * written before.
 */
#include "forms/entry/engines/PanelValues.h"

#include "catalog/Definition.h"

void setValueOfAllRows(const EntryCall& call, const QString& name, const QString& text) {
    call.setValue(name, text);
    GridTable& grid = call.grid();
    const QString bare = name.startsWith(u"Main.", Qt::CaseInsensitive) ? name.mid(5) : name;
    // A column with this field name wins over one with this display name.
    const TZyColumn* column = grid.ColumnByField(bare) ? grid.ColumnByField(bare) : grid.ColumnByName(bare);
    for (int row = 1; column && column->RowTops() != 0 && row < grid.rowCount(); ++row)
        grid.setCell(column->index(), row, text);
    call.entry.loadTopPanel();
}

void showOtherRowOnPanel(const EntryCall& call) {
    const std::shared_ptr<const Definition> stored = designOf(call.form);
    for (size_t index = 0; stored && index < stored->rows.size(); ++index) {
        const TDualList& field = stored->rows[index];
        TZyColumn* column = call.grid().ColumnByField(field.ByName(u"FieldName").trimmed());
        if (!column || column->RowTops() != 1 || !call.grid().cell(column->index(), call.row()).isEmpty()) continue;
        // Dates, times and fields with a pick list get an empty default; the others take
        // DefaultRow with its placeholders resolved.
        const bool hasStartValue = !column->isDate() && column->ColumnType != EtTime && column->PickList.isEmpty();
        column->Default = hasStartValue ? ResolvePlaceholder(field.ByName(u"DefaultRow")) : QString();
    }
    call.entry.loadTopPanel();
}
