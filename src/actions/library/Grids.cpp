// Functions that move in the window's grid, arrange its rows and store them.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/SortRows.h"
#include "formbuilder/editors/ColumnEditor.h"
#include "formbuilder/layout/PostingKeys.h"
#include "formbuilder/rows/RowClipboard.h"
#include "formbuilder/rows/RowSaves.h"
#include "session/Services.h"
#include "session/Session.h"

#include <QApplication>
#include <QScopedValueRollback>

namespace {

// Often a step of an exit script, which must not start itself again.
void goToColumn(Call& call) {
    GridTable& grid = call.grid();
    const TZyColumn* target = grid.ColumnByField(call.p1.trimmed());
    if (!target) target = grid.ColumnByName(call.p1.trimmed());
    if (!target || target->RealCol() == 0) return;
    const ColumnEditor* field = columnEditor(QApplication::focusWidget());
    if (field && field->column().Grid() != &grid)
        call.window.focusCell({}, grid.currentRow());  // leaves the field, which keeps its text
    const TZyColumn* left = grid.ColumnByCol(grid.currentCol());
    scriptState().JumpCellText = left ? left->Value().trimmed() : QString();
    const QScopedValueRollback held(scriptState().EventScriptsEnabled, false);
    call.window.focusCell(target->FieldName, grid.currentRow());
}

void goToEnd(Call& call) {
    GridTable& grid = call.grid();
    if (call.p1.trimmed() == u"Append") return grid.AppendRow();
    grid.RowMove(grid.rowCount() - 1);
    scriptState().GoToLastRowOnShow = true;
}

void storeOrder(Call& call, const SortDialog& dialog) {
    static constexpr Phrase reopen{u"جهت انجام عملیات مرتب سازی لطفاً از فرم خارج و دوباره وارد شوید",
                                   u"The new order takes effect when the form is opened again",
                                   u"يسري الترتيب الجديد عند فتح النموذج مرة أخرى"};
    if (askOrder(call, dialog).value_or(QString()).isEmpty()) return;
    call.grid().refresh();
    ShowInfoBox(reopen);
}

void pasteRows(Call& call) {
    if (!call.window.CanViewOnly || mayChange(call, Right::Insert)) PasteCopiedRows(call.grid());
}

void saveRows(Call& call) {
    if (mayChange(call, Right::Edit) && !SaveGridRowsWithHistory(call.form, call.grid(), call.p1, call.p2)) call.stop();
}

void saveCurrentRow(Call& call) {
    GridTable& grid = call.grid();
    const bool isNew = grid.GetByName(call.p1, grid.currentRow()).trimmed().isEmpty();
    if (!mayChange(call, isNew ? Right::Insert : Right::Edit)) return;
    if (!SaveCurrentGridRow(call.form, grid, call.p1, call.p2, call.p3)) call.stop();
}

}  // namespace

extern const Commands gridFunctions = {
    {"GoToCol", In::Library, "column", "Moves to a column of the current row, without the columns' scripts",
     goToColumn},
    {"GoBottom", In::Library, "\"Append\"", "Goes to the last row, or appends one", goToEnd},
    {"QuickSort", In::Library, "", "Asks for a column and sorts the rows by it",
     with(sortAsAsked, SortDialog::OneColumn)},
    {"OptionSort", In::Library, "", "Asks for the column by which the rows are sorted from the next opening on",
     with(storeOrder, SortDialog::OneColumn)},
    {"OptionSortS", In::Library, "", "Asks for the columns by which the rows are sorted from the next opening on",
     with(storeOrder, SortDialog::Priorities)},
    {"OtherColumn", In::Library, "", "Adds the hidden columns by which posting finds its voucher lines",
     [](Call& call) { AddPostingKeyColumns(call.form.MasterColumn, call.grid()); }},
    {"CopyRows", In::Library, "", "Copies the ticked rows", [](Call& call) { CopySelectedRows(call.grid()); }},
    {"PasteRows", In::Library, "", "Inserts the copied rows above the current one", pasteRows},
    {"SaveRowsHistory", In::Library, "key column; history table",
     "Stores all rows that have a key, and a copy of each in the history", saveRows},
    {"SaveCurrentRow", In::Library, "key column; table[-x]; 0 for no alert",
     "Stores the current row, as a new one when it has no key", saveCurrentRow},
};
