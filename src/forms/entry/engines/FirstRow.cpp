/*
 * Cuts the grid down to one data row and fills it: list defaults and next numbers column by
 * column, then the result of the first column's enter script. The script runs last, so its text
 * replaces whatever the loop put into column 1. A next number is the largest stored one plus 1,
 * within a kind of document or within a table and condition that the column's event names. Apart
 * from that, the defaults that may be changed are read from the books, and tick numbers are
 * counted in the grid itself.
 */
#include "forms/entry/engines/FirstRow.h"

#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Splits.h"
#include "toolkit/values/Texts.h"

namespace {

// Goes by the largest number and not by the count of rows, so gaps stay open: 1, 2 and 7 give 8.
QString numberAfter(const EntryCall& call, const QString& field, const QString& table, const QString& condition) {
    const QString largest = call.source().ExecSQLScaler(
        sql("Select Max(%c) As MaxRec From %c Where %c", field, table, condition), QStringLiteral("MaxRec"));
    return numberText(CleanTextToReal(largest) + 1);
}

// The tabs of one window share their numbers, whatever their AType.
void numberByKind(const EntryCall& call, const TZyColumn& column) {
    const TEvents& script = column.OnEnter;
    // Any text in Param2 turns the numbering off and leaves the cell empty.
    if (!script.Param2.trimmed().isEmpty()) return call.grid().setCell(column.index(), 1, {});
    const QString kind = call.entry.rules().hasTabs ? sql("SType=%n", call.form.SType)
                                                    : sql("SType=%n And AType=%n", call.form.SType, call.form.AType);
    call.grid().setCell(column.index(), 1, numberAfter(call, script.Param1, QStringLiteral("Documents"), kind));
}

// "counted[-receiving]; table; condition"
void numberByTable(const EntryCall& call, const TEvents& script) {
    // With "A-B" the largest A plus 1 goes into B; with "A" alone it goes back into A.
    const auto [counted, receiving] = pairOf(script.Param1, u'-');
    if (counted.isEmpty()) return;
    const QString condition = call.form.ExpandSqlText(script.Param3, true).trimmed();
    // numberAfter writes a Where in any case, so an empty condition has to become one that holds
    // for each row.
    call.grid().SetByField(receiving.isEmpty() ? counted : receiving, 1,
                           numberAfter(call, counted, script.Param2, condition.isEmpty() ? "1=1" : condition));
    call.entry.loadTopPanel();
}

void enterFirstColumn(EntryCall& call) {
    GridTable& grid = call.grid();
    // A copy, so that the parameters stay as they are whatever the running script does to the
    // column.
    const TEvents script = grid.column(1).OnEnter;
    const QString text = call.run(script.EventName, script.Param1, script.Param2, script.Param3);
    // An empty result leaves the default or number that the cell already has.
    if (!text.isEmpty()) grid.setCell(1, 1, text);
}

}  // namespace

void startFirstRow(EntryCall& call) {
    GridTable& grid = call.grid();
    // Row 0 is counted as well, so 2 leaves a single data row.
    grid.setRowCount(2);
    for (int index = 1; index < grid.columnCount(); ++index) {
        TZyColumn& column = grid.column(index);
        takeComboDefault(column);
        // 0 means that no column was found yet. The first one that isn't read-only is taken, and a
        // value set before this call is kept.
        if (call.state.ColReal == 0 && !column.ReadOnly) call.state.ColReal = column.RealCol();
        if (column.OnEnter.EventName.trimmed() == u"AutoNumber") numberByKind(call, column);
        if (column.Mahiat == maAutoNum && !call.entry.rules().hasTabs) numberByTable(call, column.OnEnter);
    }
    call.state.SgMainIsVisible = grid.VisibleColumn() > 1;
    if (call.state.SgMainIsVisible) enterFirstColumn(call);
}

void readAllowedDefaults(const EntryCall& call, GridTable& grid, int objectId) {
    TZyQuery allowed = call.books();
    allowed.ExecSQL(
        sql("Select FieldName,DefaultAllowed From DefaultAllowed Where ObjectId=%n Order By ObjectRowID", objectId));
    QStringList seen;  // the second row of a field is that of its filter
    for (; !allowed.atEnd(); allowed.next()) {
        const QString name = allowed.text(0).trimmed();
        // Relies on the order of the query: the row with the lowest ObjectRowID decides, and later
        // rows of the same name find no column.
        TZyColumn* column = seen.contains(name) ? nullptr : grid.ColumnByName(name);
        if (column) column->DefaultAllowed = allowed.text(1).trimmed();
        seen << name;
    }
}

int nextTickNumber(const GridTable& grid) {
    const int ticks = grid.fieldIndex(u"Tick");
    qint64 largest = 0;
    // Without the column the index is negative, the loop doesn't run, and the result is 1. Of
    // "0007", "0012" and "250" the last is passed over for its length, which gives 13.
    for (int row = 1; ticks >= 0 && row < grid.rowCount(); ++row)
        if (const QString tick = grid.cell(ticks, row).trimmed(); tick.size() == 4)
            largest = std::max(largest, CleanTextToInt64(tick));
    return int(largest) + 1;
}
