// Drops rows that repeat the key of the row above. Only neighbours are compared, so scripts sort first.
#include "actions/Command.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/RowRuns.h"
#include "forms/list/ListRows.h"

namespace {

// Collapses runs of neighbouring rows with equal keys to their first row, or only clears the
// repeated amounts in them. The commands choose the table and the key columns, and keepFirstOfRuns
// does the dropping for all of them but zeroRepeatedAmounts, which removes no row. Tags decides
// whether the first rows of the runs also get Tag 0.
enum class Tags { Stay, BecomePlain };

void keepFirstOfRuns(GridTable& rows, const QStringList& keyNames, Tags tags) {
    std::vector<Column> keys;
    for (const QString& name : keyNames) keys.push_back(Column::byName(rows, name));
    const Column tag = Column::byField(rows, u"Tag");
    const BulkWrite writing(rows);
    // The marks are complete before a row goes, so the filter doesn't depend on row numbers that
    // shift meanwhile. With the keys A, A, B rows 1 and 3 are marked and row 2 goes.
    std::vector<bool> isFirst(size_t(rows.rowCount()));
    for (const RowRun run : rowRuns(keys, dataRowCount(rows))) {
        isFirst[size_t(run.first)] = true;
        if (tags == Tags::BecomePlain) tag.set(run.first, QStringLiteral("0"));
    }
    // Row 1 stays even if no run covers it, as in a table without data rows.
    keepRows(rows, [&](int row) { return row == 1 || isFirst[size_t(row)]; });
}

void dropRepeatedKeys(ListCall& call) {
    // A "-" anywhere selects the memory table, and only the text before the first one names keys:
    // "A,B-" compares A and B there.
    GridTable& rows = call.p1.contains(u'-') ? call.memory() : call.grid();
    keepFirstOfRuns(rows, itemsOf(call.p1.section(u'-', 0, 0), u",").all(), Tags::BecomePlain);
}

void zeroRepeatedAmounts(ListCall& call) {
    GridTable& grid = call.grid();
    const Column amount = Column::byName(grid, itemsOf(call.p1, u",")[0]);
    const BulkWrite writing(grid);
    // Starting after run.first spares the first amount: 500, 500, 500 in one invoice becomes 500,
    // 0, 0, so a total counts it once.
    for (const RowRun run : rowRuns({Column::byName(grid, u"FactorNum")}, dataRowCount(grid)))
        for (int row = run.first + 1; row <= run.last; ++row) amount.set(row, QStringLiteral("0"));
}

}  // namespace

extern const Commands listRepeatCommands = {
    {"Mix", In::PlainLists, "key column[, key column][-]",
     "Drops the rows on show that repeat the keys above them; with \"-\" those of the memory table", dropRepeatedKeys},
    {"DelSimilarField", In::PlainLists, "column",
     "Drops the rows that repeat the value above them; the others get Tag 0",
     [](ListCall& call) { keepFirstOfRuns(call.memory(), {commaItems(call.p1)[0]}, Tags::BecomePlain); }},
    {"DeletingSimilarityCode", In::PlainLists, "column; [second column]",
     "Drops the rows that repeat the row above them in one or two columns; the others get Tag 0",
     [](ListCall& call) { keepFirstOfRuns(call.memory(), {call.p1, call.p2}, Tags::BecomePlain); }, twoPacked},
    {"DelUpToLast", In::List, "column", "Drops the rows that repeat the value above them and leaves Tag alone",
     [](ListCall& call) { keepFirstOfRuns(call.memory(), {call.p1}, Tags::Stay); }},
    {"SarjamHazine", In::List, "column", "Leaves an amount of the whole invoice in its first row on show only",
     zeroRepeatedAmounts},
};
