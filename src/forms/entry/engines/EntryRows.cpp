#include "forms/entry/engines/EntryRows.h"

#include "actions/engines/rows/LastRow.h"
#include "actions/engines/saving/WriteRows.h"
#include "forms/entry/EntryCall.h"
#include "session/Texts.h"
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

QString lacksValueText(const TZyColumn& column) {
    return Phrase{u"«%1» باید پر شود", u"\"%1\" must be filled", u"يجب ملء «%1»"}.text().arg(column.Title);
}

std::vector<int> savableRows(const GridTable& grid, Marked which) {
    const int marks = which == Marked::OnlyEdited ? grid.fieldIndex(editMarkField) : -1;
    std::vector<int> rows = rowsToSave(grid);
    if (marks >= 0) std::erase_if(rows, [&](int row) { return grid.cell(marks, row).trimmed().isEmpty(); });
    return rows;
}

int lastRowToFill(const EntryCall& call) {
    return call.entry.eventColumn() ? call.grid().rowCount() - 1 : lastRowInUse(call.grid());
}

int lastRowToCompute(const GridTable& grid) {
    const int last = lastRowInUse(grid);
    return isUntouched(grid, last) ? 0 : last;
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
