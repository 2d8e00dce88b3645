/*
 * Does the checks and notes around a save, and decides whether unsaved work may be dropped. A
 * saver calls startSave before it writes and endSave after it. Two tests tell whether a row
 * carries work: wasBegun compares its texts with the defaults and with the row above, and
 * holdsAmount looks for amounts. An incomplete row that carries work is refused by name, while one
 * that merely waits passes.
 */
#include "forms/entry/engines/EntrySave.h"

#include "actions/engines/rows/CurrentRow.h"
#include "forms/entry/engines/CodeChecks.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Guards.h"
#include "forms/entry/engines/UnpostedSave.h"
#include "posting/BookChanges.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase dropChanges{u"اطلاعات ذخیره نشده است، آیا مایل به ادامه عملیات می باشید؟",
                             u"Data Was Not Saved , Continue ?", u"لم تحفظ البيانات، هل تريد المتابعة؟"};

// A row that only waits may hold defaults, the first item of a list, and what it repeats of the row before.
bool wasBegun(const GridTable& grid, int row) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString text = grid.cell(index, row).trimmed();
        // Hidden and read-only columns, and lists that begin with their first item, can hold text
        // that nobody typed, so they prove nothing.
        const bool isTyped =
            column.RowTops() == 0 && column.Visible() && !column.ReadOnly && !(column.isCombo() && column.DefaultCombo);
        if (isTyped && !text.isEmpty() && text != column.Default.trimmed() &&
            text != grid.cell(index, row - 1).trimmed())
            return true;
    }
    return false;
}

// Catches what wasBegun passes over: an amount of 500 below another 500 counts here, unless the
// form repeats that column. A 0 or the column's own default doesn't count.
bool holdsAmount(const EntryCall& call, int row) {
    const GridTable& grid = call.grid();
    const QStringList repeated = repeatedColumns(call);
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const bool isTyped = column.ColumnType == EtCurency && column.RowTops() == 0 && column.Visible() &&
                             !column.ReadOnly && !repeated.contains(column.DisplayName, Qt::CaseInsensitive);
        const QString text = grid.cell(index, row).trimmed();
        if (isTyped && CleanTextToReal(text) != 0 && text != column.Default.trimmed()) return true;
    }
    return false;
}

bool lastRowIsComplete(const EntryCall& call) {
    const int last = call.grid().rowCount() - 1;
    // Both tests are needed, since a row whose only typed value is an amount equal to the one
    // above would pass as waiting.
    if (call.grid().CanSaveRow(last) || !(wasBegun(call.grid(), last) || holdsAmount(call, last))) return true;
    rejectIncompleteRow(call, last);
    return false;
}

// In a new document a date alone is nothing to lose.
bool isEmptyDocument(const EntryCall& call) {
    // Outside new mode the answer is false even if the rows hold nothing, so a changed document
    // that was opened is asked about.
    if (call.state.ResidMode != FmNewMode) return false;
    for (const int row : call.grid().dataRows())
        if (wasBegun(call.grid(), row)) return false;
    return true;
}

}  // namespace

bool mayDropChanges(const EntryCall& call) {
    // The order spares the user questions: the box appears only for a modified grid whose document
    // isn't empty. The answer goes to ScriptContinue in each case, so the script goes on when
    // there is nothing to lose.
    return scriptState().ScriptContinue = !call.grid().Modify || isEmptyDocument(call) ||
                                          confirm(dropChanges, messageText(messages::attention), BoxIcon::Error);
}

bool startSave(const EntryCall& call) {
    // The text in the open editor must reach its cell first, or the checks would judge the old
    // content. The first check that refuses ends the chain, so the user gets one refusal at a
    // time.
    call.entry.gridWidget().protocol().storeEditor();
    return rowsCanBeSaved(call) && lastRowIsComplete(call) && areKeysUnique(call);
}

void endSave(const EntryCall& call) {
    call.entry.markSaved();
    noteSaved(call);
    ++bookChanges;
}

bool amountsHaveTheirRows(const EntryCall& call) {
    const GridTable& grid = call.grid();
    for (const int row : grid.dataRows()) {
        // An incomplete row without an amount is let through here. The first one that has an
        // amount ends the search, so a single row is named.
        if (grid.CanSaveRow(row) || !holdsAmount(call, row)) continue;
        rejectIncompleteRow(call, row);
        return false;
    }
    return true;
}

void leaveCellOnce(const EntryCall& call) {
    GridTable& grid = call.grid();
    TZyColumn* column = currentColumnWithExitScript(grid);
    if (call.state.CtrlSave != 0 || !column) return;
    // Set before the script runs, so that a script which leads back here finds the run used up. An
    // empty cell uses it up, too; a column without an exit script doesn't.
    call.state.CtrlSave = 1;
    if (!grid.cell(column->index(), call.row()).trimmed().isEmpty()) runExitScript(grid, *column);
}
