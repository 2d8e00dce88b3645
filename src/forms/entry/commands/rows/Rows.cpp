// Adding, copying and deleting rows of the grid, and the records behind them.
#include "actions/Command.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/loading/SelectClauses.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/CurrentRow.h"
#include "actions/engines/rows/EditMark.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/LeaveCell.h"
#include "actions/engines/saving/DeleteRecord.h"
#include "forms/entry/EntryCall.h"
#include "forms/frame/Typist.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

// These commands change the grid around the current row, and the table at the end ties each name
// to a function, some of them through `with` and a rule struct. Row 0 is the header, so loops over
// data begin at 1 or later and a row count of 2 means a single data row. Taking a row out of the
// grid and deleting its record are separate: deleteRecord runs DelRow when the row has no key yet.
// putAside and takeBack share one work table, which the first fills and the second clears.
constexpr int deleteQuestion = 1;

// AppRow takes the index that the new row gets. With the current row's own index, that row moves
// down by one.
void insertRow(EntryCall& call) {
    call.grid().AppRow(call.row());
    call.grid().Modify = true;
}

void insertCopy(EntryCall& call) {
    GridTable& grid = call.grid();
    // Read before the insertion, so that row 3 stays the source and row 4 the copy wherever the
    // cursor is afterwards.
    const int row = call.row();
    grid.AppRow(row + 1);
    grid.Modify = true;
    for (const QString& name : itemsOf(call.p1, u",")) grid.SetByName(name, row + 1, grid.GetByName(name, row));
}

// Silence only drops the message. An incomplete last row prevents the new one in both cases.
struct AddRule {
    bool silent = false;
};

void addRow(Call& call, const AddRule& rule) {
    GridTable& grid = call.grid();
    // Tests the last row, not the current one, because the new row is appended behind it. A
    // refusal leaves the grid and Modify as they were.
    if (!grid.CanSaveRow(grid.rowCount() - 1))
        return rule.silent ? void() : ShowInfoBox(messageText(messages::rowIncomplete));
    grid.AppendRow();
    grid.Modify = true;
}

void repeatRowBefore(EntryCall& call) {
    GridTable& grid = call.grid();
    const int row = call.row();
    // The cell's text is only the trigger. There must also be a saved line, CanEditForm must be
    // off and the form's edit event must be the repeating one, because the names of the columns
    // come from that event's parameter.
    if (!sameWords(Column::byName(grid, call.p1).text(row), call.p2) || !call.state.FlagLineBefor ||
        call.state.CanEditForm || call.form.OnEdit.EventName != u"TekrarTarkibi")
        return;
    // The part before the first hyphen lists the columns: "A,B-C" gives A and B.
    const QStringList names = SplitText(call.form.OnEdit.Param3.section(u'-', 0, 0), u",");
    // One filled column stops the whole repetition, so nothing typed is overwritten and no row is
    // half repeated.
    for (const QString& name : names)
        if (!Column::byName(grid, name).text(row).isEmpty()) return;
    // Saved values and names are matched by position, so SaveLineBefor must have been filled in
    // the order of this list.
    for (qsizetype at = 0; at < names.size(); ++at) grid.SetByName(names[at], row, call.state.SaveLineBefor.value(at));
}

// A bracket without a beginning goes on where the one above ends.
void takeFromAbove(EntryCall& call) {
    GridTable& grid = call.grid();
    const Column target = Column::byName(grid, call.p1), source = Column::byName(grid, call.p2);
    // Starts at 2, because row 1 has no data row above it.
    for (int row = 2; row < grid.rowCount(); ++row) {
        // All three cells count: with 10 and 20 in the second column of rows 1 and 2, and nothing
        // in the first column of row 2, that cell takes 10. If the row above or the row itself
        // lacks its second amount, the gap stays.
        if (!target.amount(row).isZero() || source.amount(row - 1).isZero() || source.amount(row).isZero()) continue;
        target.set(row, source.text(row - 1));
        markEdited(grid, row);
    }
}

struct RemovalRule {
    bool dropsDefaults = false;  // an only row loses its default values
    bool blanksLastRow = true;   // an only row keeps just its dates, unless its second column has a default
};

void removeRow(EntryCall& call, const RemovalRule& rule) {
    GridTable& grid = call.grid();
    if (!isRowOnShow(grid) || !call.entry.typist().goToRowToDelete()) return;
    // Restores the former value of ActionActive on each way out of the function.
    const QScopedValueRollback deaf(call.form.ActionActive, false);
    // Must be read before the deletion. A grid can still have a row after its only one was
    // deleted, and then the count no longer tells the two cases apart.
    const bool wasOnly = grid.rowCount() == 2;
    if (rule.dropsDefaults) {
        grid.DelRow1(call.row());
    } else {
        if (rule.blanksLastRow) grid.placeCursor(1, call.row());
        grid.DelRow(call.row());
    }
    // A row that is left over after its neighbour went is somebody's work, whatever its second column holds.
    if (rule.blanksLastRow && wasOnly && grid.cell(grid.RealToColumn(2), 1).isEmpty())
        for (int col = 1; col < grid.VisibleColumn(); ++col)
            if (!grid.ColumnByCol(col)->isDate()) grid.setCell(grid.RealToColumn(col), 1, {});
    grid.Modify = true;
}

void deleteRecord(EntryCall& call) {
    static constexpr Phrase inUse{u"بدليل وجود عملکرد ، امکان حذف اين مورد نميباشد",
                                  u"It is in use and can't be deleted", u"لا يمكن الحذف لوجود حركات"};
    // Puts both parameter forms into one order: key field, column, table that may use the value,
    // field there. In the short form the second item is a table name instead, and the empty third
    // one shows this.
    Items items({call.p1, call.p2.trimmed(), call.p3.trimmed(), call.p2.trimmed()});
    // A comma in the first parameter means that it holds the whole list, and the other parameters
    // are ignored.
    if (call.p1.contains(u',')) items = itemsOf(call.p1, u",");
    const bool isGuarded = items.size() == 4 && !items[2].isEmpty();
    const int row = rowMeant(call.grid());
    // The cursor moves only to a row that has a key. Later steps read the current row, so this
    // must come before them.
    if (!call.grid().GetByField(items[0].trimmed(), row).trimmed().isEmpty())
        call.grid().placeCursor(call.grid().currentCol(), row);
    const QString used = Column::byName(call.grid(), items[1]).text(call.row());
    // One record is enough to refuse, hence Top 1. The refusal comes before any question to the
    // user.
    if (isGuarded && !used.isEmpty() &&
        call.books().ExecSQL(sql("Select Top 1 %c From %c Where %c=%u", items[3], items[2], items[3], used)) > 0)
        return ShowInfoBox(inUse);
    // Without a key there is no record to delete, and only the grid row goes. DelRow is run by
    // name because its rule differs between plain and tabbed windows.
    if (call.field(items[0].trimmed()).trimmed().isEmpty()) {
        if (!isGuarded || ShowConfirmBox(deleteQuestion) == AnswerYes) call.run("DelRow");
    } else if (mayChange(call, Right::Delete)) {  // the window's rights count, whatever table holds the record
        // In the guarded form the second item is a column, so the form's own table is meant. In
        // the short form it names the table, and when empty the form's table is used again.
        deleteCurrentRecord(call, isGuarded || items[1].isEmpty() ? call.form.TableName : items[1], items[0]);
    }
}

void keepLeaves(Call& call) {
    const Column code =
        Column::byField(call.grid(), call.p1.trimmed().isEmpty() ? u"SubjectCode" : QStringView(call.p1));
    const QString table = call.p2.trimmed().isEmpty() ? bareTable(call.form.TableName) : call.p2;
    // Reads the parent codes once for the whole grid instead of asking for each row.
    RecordsByKey parents(sql("Select Distinct ParentCode From %c", table), u"ParentCode");
    // A row without a code stays, since nothing can be said about its children.
    keepRows(call.grid(), [&](int row) { return code.text(row).isEmpty() || !parents.first(code.text(row)); });
}

void goToLine(Call& call) {
    const Column key = Column::byField(call.grid(), u"DocCode");
    const QString wanted = call.value(call.p1).trimmed();
    // An empty wanted value ends the loop at once. Otherwise it would match the first row without
    // a DocCode.
    for (int row = 1; row < call.grid().rowCount() && !wanted.isEmpty(); ++row)
        if (key.text(row) == wanted) return call.grid().setCurrentRow(row);
}

// Only Enter ends the row: arrows, clicks and saves reach the cells that are left.
void keepOneSide(EntryCall& call) {
    GridTable& grid = call.grid();
    const int row = call.row();
    const Column typed = Column::byField(grid, call.p1), other = Column::byField(grid, call.p2);
    TZyColumn* left = grid.ColumnByCol(grid.currentCol());
    if (!left || !leftCell() || typed.amount(row).isZero()) return;
    // Passing through the cell without typing leaves the other amount alone.
    if (leftCell()->changed) other.set(row, {});
    // Compares RealCol of both columns, not their indexes in the grid.
    const bool isBehind = grid.column(other.index()).RealCol() > left->RealCol();
    if (!isBehind || !other.amount(row).isZero() || scriptState().LastKey != enterKey) return;
    // OnEndRow may append a row, so the row count is read again on the next line. If the row is
    // still the last, there is nowhere to go.
    if (row == grid.rowCount() - 1 && grid.OnEndRow) grid.OnEndRow(*left, grid.currentCol(), row);
    if (row == grid.rowCount() - 1) return;
    goOnIn(grid, 1, row + 1);
    // Reported after the move, with the column and row that were left.
    call.entry.typist().rowEndedEarly(left->RealCol(), row);
}

void putAside(Call& call) {
    TRamTable& aside = entryWorkTable();
    aside.Assign(call.grid());
    aside.copyRows(call.grid(), true);
    const Column tested = Column::byField(aside, call.p1);
    const QString mode = call.p2.trimmed();
    // An unknown field or mode ends here, after the copy, so the rows stay aside unfiltered.
    if (!tested.exists() || (mode != u"0" && mode != u"1" && mode != u"2")) return;
    const QString value =
        mode != u"2" ? QString()
                     : latinDigits(askValue(Phrase{u"عبارت مورد نظر را وارد نمائید", u"Which value?", u"أدخل العبارة"},
                                            Phrase{u"تیک", u"Tick", u"العلامة"}))
                           .trimmed();
    // Modes 0 and 2 keep the rows equal to the value, which is empty for 0, and mode 1 turns the
    // test round. An empty answer in mode 2 therefore works like mode 0.
    keepRows(aside, [&](int row) { return (tested.text(row) == value) != (mode == u"1"); });
}

void takeBack(EntryCall& call) {
    TRamTable& aside = entryWorkTable();
    // No columns means that nothing was put aside or that it was taken back already. The grid then
    // stays as it is.
    if (aside.columnCount() == 0) return;
    call.entry.rowsReplaced();
    // More than the header row: there is something to copy. A filter that kept nothing still
    // empties the grid in the other branch.
    if (aside.rowCount() > 1) {
        aside.copyTo(call.grid());
    } else {
        emptyGrid(call.grid());
        call.grid().DelRow(1);  // gives the row that waits for typing its defaults
    }
    // Marks the rows as taken, so a second call does nothing.
    aside.clearColumns();
}

constexpr auto removes =
    "Takes the current row out of the grid, after a question if nobody led the cursor there; nothing stored is deleted";

}  // namespace

extern const Commands entryRowCommands = {
    {"InsertRecord", In::PlainEntries, "", "A new row in the place of the current one", insertRow},
    {"InsertRecordCopy", In::Entry, "column[,column…]",
     "A new row below the current one, with its values of these columns", insertCopy},
    {"AddRecord", In::Entries, "", "A new row at the end, when the last one is complete", with(addRow, {})},
    {"AddRecordNoMsg", In::Entry, "", "A new row at the end, when the last one is complete; says nothing otherwise",
     with(addRow, {.silent = true})},
    {"CopyLine", In::PlainEntries, "column; text",
     "When the cell holds the text, the columns of \"TekrarTarkibi\" repeat the row before", repeatRowBefore},
    {"TakeFromAbove", In::PlainEntries, "column; column",
     "Where the second amount is filled and the first one isn't, that takes the second one of the row above",
     takeFromAbove},
    {"DelRow", In::PlainEntries, "", removes, with(removeRow, {})},
    {"DelRow", In::TabbedEntry, "", removes, with(removeRow, {.blanksLastRow = false})},
    {"DelRow1", In::Entry, "", "Takes the current row out of the grid; the only row doesn't get its defaults again",
     with(removeRow, {.dropsDefaults = true})},
    {"DeleteRecord", In::Entries, "key field; [table], or: key field,column,table that may use its value,field there",
     "Deletes the current row and its record after a question, unless it is in use", deleteRecord},
    {"DeleteChild", In::Entries, "[code field]; [table]", "Drops the rows whose code has others below it", keepLeaves,
     twoPacked},
    {"EndRowAt", In::Entry, "amount field; other amount field",
     "As a step of the first one's exit script: an amount typed there empties the other. When that is the next one, Enter "
     "goes on to the next row",
     keepOneSide},
    {"GoDocCode", In::Entry, "value name", "Goes to the row with that DocCode", goToLine},
    {"SaveGrid2RData", In::PlainEntries, "field; 0 empty, 1 filled, 2 asks for a value",
     "Puts the rows aside whose field is so; with another mode all", putAside},
    {"FillGridRData", In::PlainEntries, "", "The rows that were put aside replace those of the grid", takeBack},
};
