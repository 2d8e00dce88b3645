// Folds the grid into one row for each run of equal keys: amounts are summed, other columns keep their last text, and
// the first column on the screen counts the rows. The memory table keeps the rows as they were.
#include "formbuilder/rows/GridSort.h"
#include "forms/list/engines/Reading.h"
#include "pickers/columns/SelectItem.h"
#include "toolkit/values/AmountRules.h"

namespace {

struct Folding {
    QStringList keys;
    QString columns;            // "*", or a text in which their field names occur; the others are blanked
    bool wholeNumbers = false;  // a cell with a fraction counts as 0
};

QString foldedCell(const GridTable& rows, int index, RowRun run, const Folding& folding) {
    constexpr int currencyDecimals = 4;
    const TZyColumn& column = rows.column(index);
    if (run.size() == 1 && run.first > 1) return rows.cell(index, run.first);
    if (folding.columns != u"*" && (column.FieldName.isEmpty() || !folding.columns.contains(column.FieldName)))
        return {};
    if (column.ColumnType != EtCurency) return rows.cell(index, run.last).trimmed();
    Amount sum;
    for (int row = run.first; row <= run.last; ++row) {
        const QString text = rows.cell(index, row).trimmed();
        const Amount value = folding.wholeNumbers ? amountOrZero(text) : amountOrError(text);
        if (!folding.wholeNumbers || value == value.truncated()) sum += value.rounded(currencyDecimals);
    }
    return sum.text();
}

// Rows without any key at the end of the grid aren't a run.
std::vector<RowRun> runsToFold(GridTable& grid, const QStringList& names) {
    std::vector<Column> keys;
    for (const QString& name : names) keys.push_back(Column::byField(grid, name));
    const int last = dataRowCount(grid);
    std::vector<RowRun> runs = rowRuns(keys, last);
    if (last > 0 && std::ranges::all_of(keys, [last](const Column& key) { return key.text(last).isEmpty(); }))
        runs.pop_back();
    return runs;
}

void fold(ListCall& call, const Folding& folding) {
    static constexpr Phrase countTitle{u"رکورد", u"Rows", u"السجلات"};
    GridTable& grid = call.grid();
    const std::vector<int> shown = grid.screenColumns();
    if (shown.size() < 2) return;
    QList<QStringList> folded;  // before anything changes: a cell may be no number
    for (const RowRun run : runsToFold(grid, folding.keys)) {
        QStringList& cells = folded.emplace_back(QString::number(run.size()));
        for (size_t col = 2; col < shown.size(); ++col) cells << foldedCell(grid, shown[col], run, folding);
    }

    call.memory().Assign(grid);
    call.memory().setRowCount(dataRowCount(grid) + 1);  // the blank row of an empty grid is none
    call.list.rowsReplaced();
    emptyGrid(grid);
    if (!folded.isEmpty()) {
        grid.column(shown[1]).Title = countTitle;
        grid.columnsChanged();
        const BulkWrite writing(grid);
        grid.setRowCount(int(folded.size()) + 1);
        for (int row = 1; row <= folded.size(); ++row) {
            grid.Clear(row);
            for (size_t col = 1; col < shown.size(); ++col) grid.setShown(shown[col], row, folded[row - 1][col - 1]);
        }
    }
    grid.CalCulateFooter();
}

QStringList twoKeys(const QString& text) {  // ticked rows stay apart where there is no second one
    const Items keys = itemsOf(text, u":");
    return {keys[0], keys.value(1, QStringLiteral("Selected"))};
}

// Sorts by the columns that the user ticks. None: he has cancelled.
QStringList askKeys(ListCall& call) {
    GridTable& grid = call.grid();
    call.list.showFoundRows({}, {});
    call.result = TFrmSelectItem::ShowForm(grid);
    if (call.result.trimmed().isEmpty()) return {};
    const QStringList keys = itemsOf(call.result, u":").all();
    std::vector<int> columns;
    for (const QString& key : keys) columns.push_back(grid.fieldIndex(key));
    arrangeWholeRows(grid, rowsInOrder(grid, columns, Letters::Code));
    return keys;
}

void foldAsAsked(ListCall& call) {
    if (const QStringList keys = askKeys(call); !keys.isEmpty()) fold(call, {keys, QStringLiteral("*")});
}

void foldColumnsAsAsked(ListCall& call) {
    const QStringList keys = askKeys(call);
    if (keys.isEmpty()) return;
    const QString columns = call.p3.trimmed();
    const bool addsKey = keys.size() == 1 && columns != u"*";
    fold(call, {twoKeys(call.result), addsKey ? columns + u',' + keys[0] : columns});
}

void sortAndFold(ListCall& call) {
    const Items items = itemsOf(call.p1, u";");
    const Folding folding{twoKeys(items[3]), items[2]};
    SortGridByFieldsAsc(call.grid(), items[0], items[1]);
    fold(call, folding);
}

void foldWholeNumbers(ListCall& call) {
    fold(call, {.keys = {call.p1}, .columns = call.p2.trimmed(), .wholeNumbers = true});
}

}  // namespace

extern const Commands listCollapsingCommands = {
    {"Tajmi", In::List, "key column; columns or *", "Folds each run of the grid into one row, summing whole amounts",
     foldWholeNumbers, twoOrThreePacked},
    {"TajmiVizitor", In::List, "key column; columns or *",
     "Folds each run of the grid into one row, summing whole amounts", foldWholeNumbers, twoOrThreePacked},
    {"Tajmi2", In::PlainLists, "one text: first sort column;second;columns or *;key[:key]",
     "Sorts the grid and folds each run into one row", sortAndFold},
    {"SelectItem", In::List, "", "Asks for a column and folds the grid into one row for each of its values",
     foldAsAsked},
    {"SelectItem2", In::PlainLists, "; ; columns or *",
     "Asks for one or two columns and folds the grid into one row for each of their values, keeping only the "
     "named columns",
     foldColumnsAsAsked},
};
