#include "forms/entry/engines/EntryRows.h"

#include "toolkit/table/SelectionProtocol.h"

const TZyColumn* missingColumn(const GridTable& grid, int row) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const bool isTyped =
            column.ColumnType == EtText || column.ColumnType == EtTime || column.isNumber() || column.isDate();
        if (column.IsNull || !isTyped) continue;
        if ((column.RowTops() != 0 ? column.Value() : grid.cell(index, row)).trimmed().isEmpty()) return &column;
    }
    return nullptr;
}

std::vector<int> savableRows(const GridTable& grid, Marked which) {
    const int marks = which == Marked::OnlyEdited ? grid.fieldIndex(editMarkField) : -1, last = grid.rowCount() - 1;
    std::vector<int> rows;
    for (int row = 1; row <= last; ++row)
        if ((marks < 0 || grid.cell(marks, row).trimmed() == editMark) && (row < last || grid.CanSaveRow(row)))
            rows.push_back(row);
    return rows;
}

int firstUnsavableRow(const GridTable& grid) {
    for (int row = 1; row <= std::max(1, grid.rowCount() - 2); ++row)
        if (!grid.CanSaveRow(row)) return row;
    return 0;
}

void takeComboDefault(TZyColumn& column) {
    if (column.isCombo() && column.DefaultCombo && !column.PickList.isEmpty() && column.Value().trimmed().isEmpty())
        column.setValue(storedText(column, column.PickList.first()));
}

void markEdited(GridTable& grid, int row) {
    grid.Modify = true;
    grid.SetByField(editMarkField, row, editMark.toString());
}
