#include "forms/entry/engines/PanelValues.h"

void setValueOfAllRows(const EntryCall& call, const QString& name, const QString& text) {
    call.setValue(name, text);
    GridTable& grid = call.grid();
    const QString bare = name.startsWith(u"Main.", Qt::CaseInsensitive) ? name.mid(5) : name;
    const TZyColumn* column = grid.ColumnByField(bare) ? grid.ColumnByField(bare) : grid.ColumnByName(bare);
    for (int row = 1; column && column->RowTops() != 0 && row < grid.rowCount(); ++row)
        grid.setCell(column->index(), row, text);
    call.entry.loadTopPanel();
}
