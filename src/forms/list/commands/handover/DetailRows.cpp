// Rows that come and go in a list that is loaded already: details under a row, rows for missing keys, snapshots.
// The column "Detail" holds "*" in a row whose details are open, and that row's key in each of them.
#include "actions/Command.h"
#include "actions/engines/loading/AppendRecords.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/loading/SelectClauses.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/RowRuns.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/OwnQueries.h"
#include "forms/list/engines/ListStatement.h"
#include "forms/list/engines/RowWalk.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

// Changes a loaded list in place. toggleDetails reads the Detail cell of the current row and calls
// openDetails, which runs the list's statement with one more condition and inserts the records, or
// closeDetails, which removes them again. The other commands work independently: they mark parent
// accounts, add rows for missing keys, fill in cost sums, copy the grid to the memory table or to
// a kept table and back, or switch columns and flags. Some act on the grid and others on the
// memory table, so a change in one isn't by itself a change in the other.
const QString openMark = QStringLiteral("*");

// Adds a condition to a finished statement by cutting it at Where and at Group By or Order By. The
// brackets keep an Or on either side from reaching across the And: "Where A=1 Or B=2 Order By C"
// with D=3 becomes "Where (A=1 Or B=2) And (D=3) Order By C".
QString narrowed(const QString& statement, const QString& condition) {
    static const QRegularExpression where(R"(\bWhere\b)", QRegularExpression::CaseInsensitiveOption),
        ending(R"(\b(Group|Order)\s+By\b)", QRegularExpression::CaseInsensitiveOption);
    const QString head = statement.left(placeOf(ending, statement));
    const qsizetype whereAt = placeOf(where, head);
    const QString others = head.mid(whereAt + QStringView(u"Where").size());
    // The 1=1 stands in when there is no earlier condition, because empty brackets aren't valid
    // SQL.
    return sql("%c Where (%c) And (%c) %c", head.left(whereAt), others.trimmed().isEmpty() ? "1=1" : others, condition,
               statement.mid(head.size()));
}

void openDetails(const ListCall& call, const Column& detail, int row, const QString& key) {
    GridTable& grid = call.grid();
    TZyQuery records = sourceQuery(call.form);
    // Without records the row gets no mark, so it still counts as closed and the next call tries
    // again.
    if (records.ExecSQL(narrowed(call.state.SqlCommandRam, ResolveFormTokensInSql(call.form, call.p1))) == 0) return;
    const auto ifStored = [&](const TZyColumn&, const QString& field) {
        return records.hasField(field) ? field : QString();
    };
    // Puts the grid's Modify back on leaving, so that showing details doesn't count as an edit. It
    // is declared before the objects that write to the grid and is therefore destroyed after them,
    // which covers what they do at their end too.
    const QScopedValueRollback unchanged(grid.Modify);
    const RecordCopier copier(grid, records, {.fieldFor = ifStored});
    const Column notSummed = Column::byName(grid, u"NotSum");
    const BulkWrite writing(grid);
    NewRows details(grid, grid);
    for (; !records.atEnd(); records.next()) {
        const int added = details.before(row + 1);
        copier.copyTo(added);
        // The parent's key in each detail row is what closeDetails uses to find the end of the
        // block.
        detail.set(added, key);
        notSummed.set(added, notSummedMark.toString());
    }
    detail.set(row, openMark);
    details.place();
    shadeNotSummed(grid, row + 1);
}

// The block ends at the first row whose Detail differs from the key: with details in rows 5 to 7
// under row 4, last becomes 7 and these three go. An empty key must match nothing, or the ordinary
// rows below, whose Detail is empty, would be removed.
void closeDetails(GridTable& grid, const Column& detail, int row, const QString& key) {
    detail.set(row, {});
    int last = row;
    while (last + 1 < grid.rowCount() && !key.isEmpty() && detail.text(last + 1) == key) ++last;
    keepRows(grid, [&](int other) { return other <= row || other > last; });
}

void toggleDetails(ListCall& call) {
    GridTable& grid = call.grid();
    const Column detail = Column::byField(grid, u"Detail");
    const int row = grid.currentRow(), col = grid.currentCol();
    const QString key = Column::byField(grid, call.p2).text(row);
    if (!detail.exists()) return;
    // A cell with any other text belongs to a detail row, which can't be opened itself; only the
    // cursor is placed then.
    if (detail.text(row) == openMark)
        closeDetails(grid, detail, row, key);
    else if (detail.text(row).isEmpty() && !key.isEmpty())
        openDetails(call, detail, row, key);
    // Rows come and go only below the current one, so its number still holds.
    grid.placeCursor(col, row);
}

void markParents(ListCall& call) {
    const Column code = Column::byField(call.memory(), u"SubjectCode"),
                 mark = Column::byField(call.memory(), u"NotSum");
    forRows(call.memory(), [&](int row) {
        const QString own = code.text(row), next = code.text(row + 1);
        // Only the next row is looked at, so the accounts must stand in the order of their codes:
        // 101 followed by 10101 is marked, 101 followed by 102 isn't.
        if (!own.isEmpty() && own.size() < next.size() && next.contains(own)) mark.set(row, notSummedMark.toString());
    });
}

void addMissingKeys(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const Column key = Column::byField(rows, items[0]), zero = Column::byField(rows, items[1]);
    // The texts are taken from row 1 before the loop, because a key missing at the first place
    // puts a new row there.
    std::vector<std::pair<Column, QString>> copied;
    for (const QString& name : itemsOf(items[2], u"-"))
        copied.emplace_back(Column::byField(rows, name), rows.GetByField(name, 1));
    // Keys are compared as numbers, not as texts.
    QSet<qint64> known;
    forRows(rows, [&](int row) { known << CleanTextToInt64(key.text(row)); });
    for (int place = 0; const QString& wanted : itemsOf(items[3], u"-")) {
        // The place also counts keys that are already there, so a new row lands where its key
        // stands in the parameter: for 1-2-3 with only 2 missing it becomes row 2. The row count
        // limits it in a short table.
        const int row = std::min(++place, rows.rowCount());
        if (known.contains(CleanTextToInt64(wanted))) continue;
        // A key named twice in the parameter thus gets only one row.
        known << CleanTextToInt64(wanted);
        rows.AppRow(row, call.grid());
        key.set(row, wanted);
        zero.set(row, zeroText);
        for (const auto& [column, text] : copied) column.set(row, text);
    }
}

void sumProductionCosts(ListCall& call) {
    constexpr int costKinds = 3;
    GridTable& grid = call.grid();
    const Items items = itemsOf(call.p1, u",");
    const Column product = Column::byField(grid, items[0]);
    const auto targets = fieldsOf<costKinds + 1>(grid, itemsOf(items[2], u"-"));
    RecordsByKey costs(sql("Select MahsoulCode,KindHazineh,%c As Cost From %i Where SanadYear=%n", items[1],
                           QString("Analyze" + call.state.AnalyzeTable), session().ActiveYear),
                       u"MahsoulCode");
    forRows(grid, [&](int row) {
        std::array<Amount, costKinds + 1> sums;  // the total first
        costs.forEach(product.text(row), [&](const TZyQuery& cost) {
            const int kind = cost.integer(u"KindHazineh");
            // Costs of another kind are left out of the total as well.
            if (kind < 0 || kind >= costKinds) return;
            // Each cost counts twice, in the total and in its kind: 40 of kind 1 goes into sums[0]
            // and sums[2].
            for (const int index : {0, kind + 1}) sums[size_t(index)] += amountOrZero(cost.text(u"Cost"));
        });
        // Rounding comes after adding up, so differences don't pile up. A product without costs
        // has its cells overwritten with zero sums.
        for (size_t index = 0; index < sums.size(); ++index) targets[index].set(row, roundedText(sums[index]));
    });
}

void useMemory(ListCall& call) {
    // Only the exact text "False" clears the flag, and only "New" also copies the rows.
    call.state.RamDataFlag = call.p1 != u"False";
    if (call.p1 != u"New") return;
    call.memory().Assign(call.grid());
    // One more than the data rows, for row 0; what the grid has below its data is cut off.
    call.memory().setRowCount(dataRowCount(call.grid()) + 1);
}

void keepOrRestoreRows(ListCall& call) {
    constexpr int tooManyToKeep = 10'000;
    TRamTable& kept = call.state.RDataTmp1;
    // The first call fills the kept table, which later calls leave alone. One of 10,000 rows or
    // more is replaced by the present grid each time, so longer lists aren't brought back.
    if (kept.columnCount() == 0 || kept.rowCount() >= tooManyToKeep) kept.Assign(call.grid());
    // The kept count includes row 0: with 51 kept rows, a grid of 50 data rows is left alone and
    // one of 12 is filled again.
    if (dataRowCount(call.grid()) >= kept.rowCount() - 1) return;
    call.list.rowsReplaced();
    call.grid().copyRows(kept, false);
}

void toggleCurrencyColumns(Call& call) {
    GridTable& grid = call.grid();
    const TZyColumn* first = grid.ColumnByName(u"ArzMabEx1");
    // The first currency decides for all columns, so they end up alike even if they differed
    // before. Without that column the others are shown.
    const bool shows = !first || !first->Visible();
    for (int currency = 1; currency <= 8; ++currency)
        for (const char* ending : {"", "1"})
            if (TZyColumn* column = grid.ColumnByName(QStringLiteral("ArzMabEx%1").arg(currency).append(ending)))
                column->setVisible(shows);
}

}  // namespace

extern const Commands listDetailRowCommands = {
    {"DetailOpen", In::Lists, "condition; key field", "Opens the detail rows under the current row, or closes them",
     toggleDetails},
    {"SetNotSum", In::List, "", "Accounts that are followed by one of their own are left out of the totals",
     markParents},
    {"InsertRow", In::PlainLists, "key field,field that gets 0,fields to copy from row 1,key[-key…]",
     "Adds a row for each of these keys that has none", addMissingKeys},
    {"MohasebehTadilKol", In::PlainLists, "product field,amount field,total-kind 0-kind 1-kind 2",
     "Sums each product's bill of materials by kind of cost", sumProductionCosts},
    {"RamData", In::Lists, "New or False", "New: the memory table takes the rows on show; False: loads pass it by",
     useMemory},
    {"RamDataSgmain", In::List, "", "Keeps the rows on show; later brings them back when there are fewer",
     keepOrRestoreRows},
    {"RDataTmpLoad", In::List, "", "Does nothing", [](Call&) {}},
    {"SubjectTitle", In::Lists, "off", "Whether a list of one account shows that account's titles",
     [](ListCall& call) { call.state.SubjectTitleView = !sameName(call.p1.trimmed(), u"off"); }},
    {"Sotoon", In::List, "", "Hides the columns of the currencies, or shows them again", toggleCurrencyColumns},
};
