// Small commands on the rows of a document, its panels and its cursor.
#include "actions/Command.h"
#include "actions/engines/handover/SharedGrid.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LeaveCell.h"
#include "forms/document/commands/LookUps.h"
#include "forms/frame/Typist.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "session/Texts.h"

namespace {

struct RowDeletion {
    bool all = false;
    bool toFirstColumn = false;
};

void deleteRows(DocumentCall& call, const RowDeletion& rule) {
    GridTable& grid = call.grid();
    const int row = rule.all ? 1 : rowMeant(grid);
    const bool isOther = !rule.all && row != grid.currentRow();
    if (!(isOther ? confirmDeletion(grid, row)
                  : confirm(messageText(messages::deleteQuestion), messageText(messages::attention))))
        return;
    grid.placeCursor(rule.toFirstColumn ? 1 : grid.currentCol(), row);
    for (int last = grid.rowCount() - 1; rule.all && last > 1; --last) call.state.scannedUnits.rowDeleted(last);
    if (rule.all) grid.setRowCount(2);
    deleteCurrentRow(call);
}

struct RowRule {
    bool writesValue = true;
};

void countRows(DocumentCall& call, const RowRule& rule) {
    const int column = call.grid().fieldIndex(call.p1);
    int count = 0;
    for (const int row : call.grid().dataRows()) count += !call.grid().cell(column, row).isEmpty();
    call.view.showRowCount(count);
    if (rule.writesValue && !call.p2.trimmed().isEmpty()) call.setValue(call.p2, QString::number(count));
}

// Puts the cursor into the new row at the end, so that the next typed value replaces no existing row.
void beginNewRow(DocumentCall& call) {
    call.grid().placeCursor(1, call.grid().rowCount() - 1);
    call.view.typist().goToNewRow();
}

// Lets Enter lead to the next row's cell in the column that the script names, not to that row's first cell. If the
// script names a second column, this holds only while the next row has that one filled.
void goToSameCellBelow(Call& call) {
    GridTable& grid = call.grid();
    const int next = grid.currentRow() + 1;
    const TZyColumn* target = grid.ColumnByField(call.p1);
    const bool isAwaited =
        next < grid.rowCount() && (call.p2.isEmpty() || !grid.GetByField(call.p2, next).trimmed().isEmpty());
    if (target && leftCell() && isAwaited && scriptState().LastKey == enterKey) goOnIn(grid, target->RealCol(), next);
}

// Lets Enter lead down the column that the script names, through the rows that have a second column filled, such as
// those of a fetched sheet. Behind the last of them, and behind any other row, the next item is typed into a new row.
// Whoever has filled the cell and presses Enter once more, since there are cells behind it, doesn't skip a row.
void goDownColumn(DocumentCall& call) {
    GridTable& grid = call.grid();
    const Column typed = Column::byField(grid, call.p1), listed = Column::byField(grid, call.p2);
    const int row = grid.currentRow();
    const bool isListed = !listed.text(row).isEmpty(), isLeft = isListed || !typed.text(row).isEmpty();
    if (!isLeft || !leftCell() || call.state.scans || scriptState().LastKey != enterKey) return;
    int next = row + 1;
    while (next < grid.rowCount() && listed.text(next).isEmpty()) ++next;
    const int col = grid.column(typed.index()).RealCol();
    const bool goesDown = isListed && next < grid.rowCount();
    goOnIn(grid, col, goesDown ? next : row);
    if (!goesDown) call.view.typist().waitInNewRow();
    call.view.typist().rowEndedEarly(col, row);
}

// Enter alone leads there: arrows also run the exit script of a field that they only pass.
void goToMarkedField(DocumentCall& call) {
    if (scriptState().LastKey == enterKey) call.view.focusMarkedField({});
}

void moveFourCells(DocumentCall& call) {
    for (int step = 0; step < 4; ++step) call.view.pressEnterInGrid();
}

}  // namespace

extern const Commands documentRowCommands = {
    {"DelRow", In::Document, "", "Deletes the current row after a question; the cursor goes to the first column",
     with(deleteRows, {.toFirstColumn = true})},
    {"DelRow", In::Document2 | In::QuickSale, "", "Deletes the current row after a question", with(deleteRows, {})},
    {"DelRowTotal", In::Document, "", "Deletes all rows after a question", with(deleteRows, {.all = true})},
    {"CountRow", In::FullDocuments, "field; value", "Shows how many rows have the field filled; the value takes it too",
     with(countRows, {})},
    {"CountRow", In::QuickSale, "field", "Shows how many rows have the field filled",
     with(countRows, {.writesValue = false})},
    {"UpdateGrid", In::Documents, "", "The fields above the grid go into every row",
     [](DocumentCall& call) { call.view.storeRowPanel(); }},
    {"RefreshBottom", In::Documents, "", "Computes the totals below the columns again",
     [](Call& call) { call.grid().CalCulateFooter(); }},
    {"SetFocus", In::Documents, "1 for the second one", "Puts the cursor into the header field that is marked for it",
     [](DocumentCall& call) { call.view.focusMarkedField(call.p1); }},
    {"GoToMarked", In::Documents, "",
     "As the last step of a header field's exit script: Enter leads to the field that is marked for the cursor",
     goToMarkedField},
    {"NextRow", In::Documents, "", "Puts the cursor into a new row behind the others", beginNewRow},
    {"GoBelow", In::Documents, "field; field that must be filled there, or none",
     "As a step of the last cell's exit script: Enter leads to this cell of the next row, not to its first one",
     goToSameCellBelow},
    {"GoDown", In::Documents, "field; field that is filled in the rows of a sheet",
     "As a step of a cell's exit script: Enter leads to the first field in the sheet's next row, and behind the last one, "
     "or behind a filled row that isn't the sheet's, to a new row. One more Enter right behind it does nothing",
     goDownColumn},
    {"MoveNL", In::Document, "", "Moves the cursor as four presses of Enter would", moveFourCells},
    {"SaveSgMain", In::Document, "", "Lets the lists that open next read and fill these rows",
     [](Call& call) { SavedSgMain().share(call.grid()); }},
    {"SaveSgMain", In::Document2 | In::QuickSale, "", "Accepted for the sake of older forms; does nothing",
     [](Call&) {}},
};
