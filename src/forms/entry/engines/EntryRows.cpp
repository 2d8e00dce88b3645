/*
 * Judges the rows of an entry grid: whether one is complete, whether the user has begun it, and
 * how far down a command should go. The loops over columns begin at 1 and look at the cell texts
 * together with the settings of the column. The default of a list counts as given in
 * holdsOnlyGivenValues, and takeComboDefault is what puts such a default into an empty column.
 */
#include "forms/entry/engines/EntryRows.h"

#include "actions/engines/rows/LastRow.h"
#include "actions/engines/saving/WriteRows.h"
#include "forms/entry/EntryCall.h"
#include "session/Texts.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"

const TZyColumn* missingColumn(const GridTable& grid, int row) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const bool isTyped =
            column.ColumnType == EtText || column.ColumnType == EtTime || column.isNumber() || column.isDate();
        if (column.IsNull || !isTyped) continue;
        // A column whose RowTops isn't 0 has its value in the column itself and not in the row, so
        // its cell must not be asked.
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
    // 0 lies before the first data row, so a loop from row 1 up to it does nothing.
    return isUntouched(grid, last) ? 0 : last;
}

QStringList repeatedColumns(const EntryCall& call) {
    const TEvents& repeat = call.form.OnEdit;
    if (!repeat.EventName.startsWith(u"Tekrar")) return {};
    // Only the part before the first hyphen lists columns: "A,B-x" gives A and B.
    return SplitText(repeat.Param3.section(u'-', 0, 0), u",");
}

bool holdsOnlyGivenValues(const EntryCall& call, int row) {
    const GridTable& grid = call.grid();
    // Row 1 has no data row above it to repeat, and a row above the last one counts as begun
    // whatever it holds.
    if (row == 1 || row != grid.rowCount() - 1) return false;
    const QStringList repeated = repeatedColumns(call);
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString text = grid.cell(index, row).trimmed();
        if (column.RowTops() != 0 || text.isEmpty() || text == column.Default.trimmed()) continue;
        if (column.isCombo() && column.DefaultCombo && text == storedText(column, column.PickList.value(0))) continue;
        if (!repeated.contains(column.DisplayName, Qt::CaseInsensitive) || text != grid.cell(index, row - 1).trimmed())
            return false;
    }
    return true;
}

int firstUnsavableRow(const GridTable& grid) {
    // The last row is left out unless it is the only one. With a row count of 5 rows 1 to 3 are
    // tested; with 2 the upper end would be 0, and the maximum keeps row 1 in the test.
    for (int row = 1; row <= std::max(1, grid.rowCount() - 2); ++row)
        if (!grid.CanSaveRow(row)) return row;
    return 0;
}

void takeComboDefault(TZyColumn& column) {
    // The list must be known to have an item before first() is called. A value that the column
    // already has stays.
    if (column.isCombo() && column.DefaultCombo && !column.PickList.isEmpty() && column.Value().trimmed().isEmpty())
        column.setValue(storedText(column, column.PickList.first()));
}
