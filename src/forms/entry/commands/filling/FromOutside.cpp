// Rows from the clipboard, from a spreadsheet and from the ticks of a list. No script of a column runs, and the rows
// count as edited.
#include "actions/Command.h"
#include "actions/engines/handover/MemorisedRecords.h"
#include "actions/engines/handover/SharedGrid.h"
#include "actions/engines/loading/SheetToGrid.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "actions/engines/rows/Ticks.h"
#include "forms/entry/commands/filling/RecordCells.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Guards.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridClipboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QRegularExpression>

namespace {

// Copies rows from elsewhere into the cells of the entry grid, and leaves saving them to other
// commands. Clipboard text is split into lines and laid onto the visible columns by position,
// either downwards from the cursor or into rows found by key. Rows of the shared grid and kept
// records are matched by column name instead. These are added at the end of the grid if they were
// ticked; a single one without a tick goes into the first row, over what stands there. The right
// to change is asked before a cell is touched.
constexpr Phrase nothingChosen{u"ردیفی از فهرست انتخاب نشده است", u"No rows of a list were chosen",
                               u"لم يتم اختيار سطور من القائمة"},
    columnsLost{
        u"این جدول ستون کافی ندارد؛ این خانه و خانه‌های پس از آن چسبانده نشد: %1",
        u"There are too few columns here; this cell and what stands behind it wasn't pasted: %1",
        u"الأعمدة هنا لا تكفي؛ لم تلصق هذه الخلية وما بعدها: %1"};

// A window that isn't for viewing only passes without a question; the right to edit is asked just
// for one that is.
bool mayFill(const Call& call) {
    return !call.window.CanViewOnly || mayChange(call, Right::Edit);
}

// Line ends are made alike first, so that "\r\n" counts as one end and not two. Blank lines at the
// end are dropped, or they would empty rows or add new ones. Blank lines in between stay, because
// they keep the later lines at their rows.
std::vector<QStringList> clipboardLines() {
    static const QRegularExpression lineEnd("\r\n?");
    std::vector<QStringList> lines = readBlock(QGuiApplication::clipboard()->text().replace(lineEnd, "\n"));
    while (!lines.empty() && lines.back().join(QString()).trimmed().isEmpty()) lines.pop_back();
    return lines;
}

// A text that its column wouldn't take is pasted as it is, for the user to see and mend.
QString pastedText(const TZyColumn& column, const QString& text) {
    return fittingText(column, text).value_or(text.trimmed());
}

// A row that takes no typing takes no paste either; its line is dropped, so that the others meet their rows.
void pasteCells(GridTable& grid, int firstCol, int row, const QStringList& cells) {
    if (grid.isLocked(row) || !grid.rowState(row).CanEdit) return;
    // Counts visible columns from the one the paste starts in. Cells beyond the last column find
    // none and are skipped; pasteBlock tells the user about them.
    for (int item = 0; item < cells.size(); ++item)
        if (const TZyColumn* column = grid.ColumnByCol(firstCol + item))
            grid.setCell(column->index(), row, pastedText(*column, cells[item]));
    markEdited(grid, row);
}

void pasteBlock(Call& call) {
    GridTable& grid = call.grid();
    const std::vector<QStringList> lines = clipboardLines();
    if (lines.empty() || !mayFill(call)) return;
    const int start = grid.currentCol();
    int row = grid.currentRow();
    QString lost;
    for (const QStringList& cells : lines) {
        // As many cells fit as there are columns from start on. With a VisibleColumn of 8 and a
        // start in column 6, columns 6 and 7 take two cells and the third is the first one lost.
        // The first line that loses something is the one reported.
        if (lost.isEmpty()) lost = cells.mid(grid.VisibleColumn() - start).join(u' ').trimmed();
        pasteCells(grid, start, row++, cells);
        while (row < grid.rowCount() && grid.rowState(row).Hidden) ++row;  // by the search box
        // Also runs after the last line, so there is a row for the next line or, at the end, for
        // the cursor.
        if (row == grid.rowCount()) grid.AppendRow();
    }
    grid.placeCursor(start, row);
    if (!lost.isEmpty()) ShowInfoBox(columnsLost.text().arg(lost));
}

// Each line takes the next row with its key, from the current one on; a line whose key no row has is dropped.
void pasteByKey(Call& call) {
    GridTable& grid = call.grid();
    const int start = grid.currentCol(), lastCol = grid.VisibleColumn() - 1, last = grid.rowCount() - 1;
    const TZyColumn* keys = grid.ColumnByCol(start);
    if (!keys || !mayFill(call)) return;
    int cursor = grid.currentRow();
    QHash<QString, QList<int>> rowsOfKey;
    // Rows above the cursor are left out. Those of one key are listed from top to bottom, so lines
    // that repeat a key take them in that order, one each.
    for (int row = cursor; row <= last; ++row) rowsOfKey[grid.cell(keys->index(), row).trimmed()] << row;
    for (const QStringList& cells : clipboardLines()) {
        // Goes through the column like a pasted cell, so that the key is compared in the form in
        // which the grid would hold it.
        const QString key = pastedText(*keys, cells.first());
        QList<int>& rows = rowsOfKey[key];
        if (key.isEmpty() || rows.isEmpty()) continue;
        const int row = rows.takeFirst();
        // The cell that belongs to the last visible column: from column 3 with the last being 7,
        // it is cells[4], the fifth. The cells between are ignored. A line too short for it
        // changes nothing but has still used up its row.
        if (lastCol - start < cells.size()) pasteCells(grid, lastCol, row, {cells[lastCol - start]});
        cursor = std::min(row + 1, last);
    }
    grid.placeCursor(start, cursor);
}

// The last row is filled while it waits or is half typed; a complete one stays as it is.
int rowToComplete(GridTable& grid) {
    const int last = grid.rowCount() - 1;
    // If row 9 is the last and complete, row 10 is added and returned; if it is waiting or half
    // typed, 9 itself is returned.
    if (!isUntouched(grid, last) && grid.CanSaveRow(last)) grid.AppendRow();
    return grid.rowCount() - 1;
}

// Matching by DisplayName lets the two grids have their columns in different orders. Calculated
// columns are copied too, so a value that the source merely works out can be kept here.
void copyRow(GridTable& target, int to, const GridTable& source, int from) {
    for (int index = 1; index < source.columnCount(); ++index)
        if (const TZyColumn& column = source.column(index);
            column.FieldKind == fkData || column.FieldKind == fkCalculated)
            target.SetByName(column.DisplayName, to, source.cell(index, from));
    markEdited(target, to);
}

void takeTickedRows(Call& call) {
    const GridTable* source = selectionGrid().SelSgGrid.get();
    if (!source || !mayFill(call)) return;
    GridTable& grid = call.grid();
    // Ticks on rows that are hidden at the moment count as well.
    const std::vector<int> ticked = tickedRows(*source, Ticked::AlsoHidden);
    if (ticked.empty() && isUntouched(*source, source->currentRow())) return;  // an empty list erases nothing
    if (ticked.empty()) return copyRow(grid, 1, *source, source->currentRow());
    const int lastOfSource = source->rowCount() - 1;
    int row = rowToComplete(grid);
    for (const int from : ticked) {
        copyRow(grid, row++, *source, from);
        // Makes the row that the next pass fills, and a free one after the last. Ticked rows 2, 4
        // and 5 fill rows 6, 7 and 8 here and leave 9 free. No row is added after the source's own
        // last row.
        if (from != lastOfSource) grid.AppendRow();
    }
}

void copyRecord(GridTable& grid, int row, const TDualList& record) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        // A field that the record doesn't have gives null, and the cell keeps its content. Unlike
        // in copyRow, calculated columns are not filled.
        const TDualItem* field = column.FieldKind == fkData ? record.ItemByName(column.DisplayName) : nullptr;
        if (field) takeStored(grid, index, row, field->Value);
    }
    markEdited(grid, row);
}

void takeMemorisedRecords(EntryCall& call) {
    const MemorisedRecords& kept = memorisedRecords();
    if (kept.records.empty()) return reject(call, Refuse::tellOnly, {nothingChosen});
    if (!mayFill(call)) return;
    GridTable& grid = call.grid();
    // Without ticks just the first kept record is used, and it overwrites the first row instead of
    // adding one.
    if (!kept.wereTicked) return copyRecord(grid, 1, kept.records.front());
    int row = rowToComplete(grid);
    for (const TDualList& record : kept.records) {
        copyRecord(grid, row++, record);
        grid.AppendRow();
    }
}

void importFirstSheet(Call& call) {
    // importSheet reads its parameters from the call, so p1 is emptied first and nothing from the
    // script reaches it there. ByPosition matches the sheet's columns by their place, not by their
    // headings.
    call.p1.clear();
    importSheet(call, SheetMatch::ByPosition);
}

}  // namespace

extern const Commands entryFromOutsideCommands = {
    {"ExcellPaste", In::Entry, "", "Pastes the block of the clipboard from the current cell on", pasteBlock},
    {"SmartExcellPaste", In::Entry, "",
     "Pastes the last column into the rows whose key, in the current column, begins a line of the clipboard",
     pasteByKey},
    {"ReplaceSelect", In::PlainEntries, "",
     "Adds the ticked rows of the shared grid; without a tick its current row goes into the first", takeTickedRows},
    {"ReplaceSelectTab", In::PlainEntries, "",
     "Adds the ticked records that SaveMem has kept; without a tick its current one goes into the first row",
     takeMemorisedRecords},
    {"ImportExcel", In::TabbedEntry, "",
     "Corrects the rows that a sheet names, and adds its others; its columns stand as here", importFirstSheet},
};
