// Commands that bring the memory table's rows into the grid, or add to loaded rows from other tables.
#include "actions/Command.h"
#include "actions/engines/loading/RowLookUp.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/FormulaColumns.h"
#include "catalog/OwnQueries.h"
#include "forms/list/ListRows.h"
#include "forms/list/engines/ListLoaders.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Moves rows between the memory table, the grid and other database tables on behalf of list
// scripts. Handlers read their parameters from call.p1 to call.p3 and work on call.grid() or
// call.memory(), where data rows count from 1. They share a few fields of call.state: RowEdit
// carries the cursor's row from clearGrid to returnToRow, CountGrid tells the next appending load
// where to go on, and RDataBreak says that the grid was filled by other means than the memory
// table. ClearGrid therefore has to run before the load whose ShowGrid goes back to the remembered
// row.
void clearGrid(ListCall& call) {
    call.state.RowEdit = call.grid().currentRow();
    call.list.rowsReplaced();
    emptyGrid(call.grid());
    call.grid().Clear();
}

void returnToRow(ListCall& call) {
    GridTable& grid = call.grid();
    // Rows 1 to rowCount - 1 can take the cursor. When the new load is shorter than the old one,
    // say RowEdit 7 with a rowCount of 5, the cursor goes to row 1.
    if (call.state.RowEdit < 1 || call.state.RowEdit >= grid.rowCount()) call.state.RowEdit = 1;
    grid.placeCursor(grid.currentCol(), call.state.RowEdit);
    grid.refresh();
    grid.updateTotals();
}

// A parameter of "0" replaces the rows just as an empty one does, but leaves the cursor alone,
// since only an empty one leads to returnToRow.
void showMemoryRows(ListCall& call) {
    GridTable& grid = call.grid();
    const QString way = call.p1.trimmed();
    const bool appends = !way.isEmpty() && way != u"0";
    if (const int count = dataRowCount(call.memory()); count > 0) {
        call.list.rowsReplaced();
        const BulkWrite writing(grid);
        // CountGrid is the row behind the last one that was shown. After 3 rows it is 4, so 2
        // appended rows go to rows 4 and 5, and the grid ends with a rowCount of 6.
        const int first = appends ? std::max(1, call.state.CountGrid) : 1;
        // Cutting the grid to `first` drops the rows from there on before it grows again, so no
        // old cells remain under the new rows. Without appending, only row 0 survives.
        grid.setRowCount(first);
        grid.setRowCount(first + count);
        for (int row = 1; row <= count; ++row) copyRow(call.memory(), row, grid, first + row - 1);
        shadeNotSummed(grid, first);
    } else if (call.state.TableIsEmpty && !call.state.RDataBreak && !appends) {  // a load without rows empties the grid
        call.list.rowsReplaced();
        emptyGrid(grid);
    }
    // Counted from the grid itself, so that a following append is right whichever branch ran.
    call.state.CountGrid = dataRowCount(grid) + 1;
    if (way.isEmpty()) returnToRow(call);
}

struct MoveRule {
    bool takesZeros = true;
};

// The comparison with takesZeros turns one test into two commands: with true it keeps cells that
// hold "0", with false all others. An empty cell isn't "0" and so belongs to the second group.
void showMarkedRows(ListCall& call, const MoveRule& rule) {
    const TRamTable& rows = call.memory();
    const int mark = shownOrFieldIndex(rows, call.p1);
    showKeptRows(
        call, [&](int row) { return (rows.cell(mark, row).trimmed() == u"0") == rule.takesZeros; }, Colors::Taken);
}

struct LookUpRule {
    bool inGrid = false;
};

// The second item serves twice, as the column of the rows and as the key field of the other table,
// so both must have the same name. For "T-K-N-S", field S of table T goes to column N where K
// agrees. Rows without a record keep what the target column held.
void fillFromTable(ListCall& call, const LookUpRule& rule) {
    const Items items = itemsOf(call.p1, u"-");
    GridTable& rows = rule.inGrid ? call.grid() : call.memory();
    const Column key = Column::byName(rows, items[1]), target = Column::byName(rows, items[2]);
    RowLookUp records(rows, key,
                      {.table = items[0], .keyField = items[1], .fields = sql("%i", items[3]), .findsKeyless = true});
    for (const int row : rows.dataRows())
        if (const TZyQuery* record = records.first(row)) target.set(row, record->text(1));
}

// The text is tested after its placeholders are expanded, so one that expands to nothing also
// becomes 1=1. Otherwise the statement would end at its Where.
QString conditionOf(const ListCall& call, const QString& text) {
    const QString condition = call.form.ExpandSqlText(text, true);
    return condition.trimmed().isEmpty() ? QStringLiteral("1=1") : condition;
}

void appendRecords(ListCall& call) {
    GridTable& grid = call.grid();
    TZyQuery query = companyRecords(sql("Select * From %c Where %c", call.p1, conditionOf(call, call.p2)));
    // Column and field numbers are looked up once per pair, before the records are read, so that
    // the loop below needs no names.
    std::vector<std::pair<int, int>> columnsAndFields;
    for (const QString& pair : itemsOf(call.p3, u"-")) {
        const Items names = itemsOf(pair, u":");
        columnsAndFields.emplace_back(grid.fieldIndex(names[0]), query.fieldIndex(names[1]));
    }
    // Set even when there are no records: preparePage in a report would otherwise fill the grid
    // from the memory table, and ShowGrid without rows could empty it.
    call.state.RDataBreak = true;
    if (query.atEnd()) return;
    noteWhetherEmpty(call.state, false);
    const BulkWrite writing(grid);
    int row = dataRowCount(grid) + 1;
    // With 3 rows in the grid, `row` is 4; 2 records make a rowCount of 6 and fill rows 4 and 5.
    grid.setRowCount(row + query.recordCount());
    for (; !query.atEnd(); query.next(), ++row)
        for (const auto& [column, field] : columnsAndFields) grid.setCell(column, row, query.text(field));
}

// The balance goes to one side only. Debits of 500 and credits of 800 give -300, so Bedehkar gets
// 0 and Bestankar 300.
void startWithBalance(ListCall& call) {
    TZyQuery query = companyRecords(sql("Select Sum(Bedehkar) As B1, Sum(Bestankar) As B2 From DocumentsInfo Where %c",
                                        conditionOf(call, call.p1)));
    const Amount balance = amountOrZero(query.text(u"B1")) - amountOrZero(query.text(u"B2"));
    TRamTable& rows = call.memory();
    // The copy has to come first, since the lines below overwrite its row 1. No row is inserted:
    // columns that aren't set here keep the values of the grid's first row.
    rows.Assign(call.grid());
    rows.SetByField(u"Bedehkar", 1, std::max(balance, Amount()).text());
    rows.SetByField(u"Bestankar", 1, std::max(-balance, Amount()).text());
    if (!call.p2.trimmed().isEmpty()) rows.SetByField(call.p2.trimmed(), 1, call.p3);
    rows.SetByField(u"SanadDate", 1, {});
}

// Value names are read in the current row.
void forEachRowAsCurrent(GridTable& grid, const std::function<void(int row)>& visit) {
    const BulkWrite writing(grid);
    // The last row is read once before the loop, so `visit` must not add or remove rows.
    for (int row = 1, last = dataRowCount(grid); row <= last; ++row) {
        grid.placeCursor(grid.currentCol(), row);
        visit(row);
    }
}

// Without a comma the first parameter is a column, and each row's cell gets a value appended. With
// commas it names the variable, the value to collect and the value that marks a row.
void collectValues(ListCall& call) {
    if (!call.p1.contains(u',')) {
        const Column target = Column::byField(call.grid(), call.p1);
        return forEachRowAsCurrent(call.grid(), [&](int row) {
            target.set(row, QStringLiteral("%1 ، %2فاکتور ").arg(target.text(row), call.value(call.p2)));
        });
    }
    const Items names = commaItems(call.p1);
    // Read before the loop moves the cursor, so the result belongs to the row that was current
    // when the command began.
    if (const QString tested = call.value(names[2]); names.size() == 3) call.result = tested;
    QString collected;
    forEachRowAsCurrent(call.grid(), [&](int) {
        // Each value brings its own separator: A in row 1, an unmarked row 2 and C in row 3 give
        // "A - C - ", with the last dash left in place.
        if (!call.value(names[2]).trimmed().isEmpty()) collected += call.value(names[1]) + QStringLiteral(" - ");
    });
    call.setValue(names[0], collected);
}

}  // namespace

// with() binds a rule to a handler that several commands share; {} leaves the rule's defaults. A
// name may stand twice if the kinds of list differ, as MoveToGrid does.
extern const Commands listRowMovingCommands = {
    {"ClearGrid", In::Lists, "", "Empties the grid, and remembers its current row for ShowGrid", clearGrid},
    {"ShowGrid", In::Lists, "nothing, 0, or anything else to append",
     "Shows the memory table's rows; without a parameter it goes back to the remembered row", showMemoryRows},
    {"ShowSGrid", In::Lists, "", "Shows the grid's rows anew and goes back to the remembered row", returnToRow},
    {"MoveToGrid", In::PlainLists, "column", "Shows those rows of the memory table that hold \"0\" in the column",
     with(showMarkedRows, {})},
    {"MoveToGrid", In::TabbedList, "column", "Shows those rows of the memory table that don't hold \"0\" in the column",
     with(showMarkedRows, {.takesZeros = false})},
    {"LoadRdataFrom", In::List, "table-key-target column-source field",
     "Fills a column of the memory table from another table, by key", with(fillFromTable, {})},
    {"LoadSgmainFrom", In::List, "table-key-target column-source field",
     "Fills a column of the grid from another table, by key", with(fillFromTable, {.inGrid = true})},
    {"FillOGrid", In::PlainLists, "table; condition; column:field-...", "Appends the records of a table to the grid",
     appendRecords, threePacked},
    {"FillMondeh", In::PlainLists, "condition; column; text",
     "Makes the memory table a copy of the grid whose first row holds the balance of voucher lines", startWithBalance,
     threePacked},
    {"SetVariableGridTik1", In::List, "variable, value name, tested value name; or column; value name",
     "Joins a value of the marked rows in a variable, or appends a value to a column in every row", collectValues},
    {"TedadToBaste", In::List, "", "Moves the cursor down by as many rows as the memory table has",
     [](ListCall& call) {
         if (const int count = dataRowCount(call.memory())) call.grid().RowMove(count);
     }},
};
