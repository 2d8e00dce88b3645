// Commands that take rows out of a list by what their cells hold. Amounts compare as numbers ("250" is "250.0"), the
// values that a script names as texts ("0" is not "0.00").
#include "actions/Command.h"
#include "actions/engines/loading/LoadWords.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "session/Session.h"
#include "toolkit/values/SameWords.h"

namespace {

// Takes rows out of a list through keepRows, whose callback answers true for a row that stays.
// Each command finds its columns once, before the pass, and the callback then reads the cells row
// by row. Two commands work on call.rows(), the other two on call.grid(), the rows on show.
// dropSettledRows also adds up what it removes and can append a row with the sums.
struct SettledRule {
    bool always = false;            // false: rows go only if the filter hides zero balances
    bool creditIsNegative = false;  // settled amounts add up to 0; false: they are equal
};

// With a note ("AccName:text|English|Arabic") one row at the end has the totals of those that went, so that the footer
// stays what it was.
void dropSettledRows(Call& call, const SettledRule& rule) {
    if (!rule.always && !call.form.filter.FilterHideZeroBalance) return;
    GridTable& rows = call.rows();
    const Items names = commaItems(call.p1);
    const Column debit = Column::byField(rows, names[0]), credit = Column::byField(rows, names[1]);
    const Column notSummed = Column::byField(rows, u"NotSum");
    // Filled only if a note is given: one sum for each grid column with a summed footer, column 0
    // left out.
    std::vector<std::pair<Column, Amount>> totals;
    for (int index = 1; names.size() > 2 && index < call.grid().columnCount(); ++index)
        if (const TZyColumn& column = call.grid().column(index); column.FooterKind == fkSum)
            totals.emplace_back(Column::byField(rows, column.FieldName), Amount());
    // The callback tests and sums in one go, so it counts on being called once for each row.
    keepRows(rows, [&](int row) {
        // 250 against 250 goes; with creditIsNegative it is 250 against -250.
        if (debit.amount(row) != (rule.creditIsNegative ? -credit.amount(row) : credit.amount(row))) return true;
        // Rows with something in NotSum are dropped but stay out of the totals.
        if (notSummed.text(row).isEmpty())
            for (auto& [column, total] : totals) total += column.amount(row);
        return false;
    });
    // Also true for an empty list, so without a note the function ends here and names[2] is not
    // read.
    if (std::ranges::all_of(totals, [](const auto& each) { return each.second.isZero(); })) return;
    // The old count is the index of the new last row.
    const int row = rows.rowCount();
    rows.setRowCount(row + 1);
    rows.ClearAll(row);
    rows.setRowState(row, {});
    for (const auto& [column, total] : totals) column.set(row, total.text());
    const Items note = itemsOf(names[2], u":");
    Column::byField(rows, note[0]).set(row, noteInLanguage(note[1]));
}

void dropByComparison(Call& call) {
    const Items items = commaItems(call.p1);
    const Column column = Column::byField(call.rows(), items[0]);
    const bool dropsEqual = items[1] == u"=";
    const QString value = items[2];
    // With "=" a match gives true != true, so the row goes; with another operator a match stays
    // and the rest go.
    keepRows(call.rows(), [&](int row) { return sameWords(column.text(row), value) != dropsEqual; });
}

void dropShownRowsWithValue(Call& call) {
    const Items items = commaItems(call.p1);
    const Column column = Column::byName(call.grid(), items[0]);
    // The middle item, the operator, is not read: a match is always dropped.
    const QString value = items[2];
    keepRows(call.grid(), [&](int row) { return !sameWords(column.text(row), value); });
}

void dropTickedRows(Call& call) {
    const Column tick = Column::byName(call.grid(), commaItems(call.p1)[0]);
    // An empty cell means not ticked, so the row stays.
    keepRows(call.grid(), [&](int row) { return tick.text(row).isEmpty(); });
}

}  // namespace

extern const Commands rowFilterCommands = {
    {"DeletingMondeh", In::List, "debit column, credit column[, column:note of a row with their totals]",
     "Drops the rows whose two amounts are equal, when the filter hides zero balances", with(dropSettledRows, {})},
    {"DeletingMondeh", In::List2 | In::TabbedList,
     "debit column, credit column[, column:note of a row with their totals]",
     "Drops the rows whose two amounts add up to 0, when the filter hides zero balances",
     with(dropSettledRows, {.creditIsNegative = true})},
    {"DeletingMondehFix", In::List, "debit column, credit column", "Drops the rows whose two amounts are equal",
     with(dropSettledRows, {.always = true})},
    {"DeletingZero", In::Lists, "column, operator, value",
     "Drops the rows that hold the value (\"=\"), or those that don't (any other operator)", dropByComparison},
    {"DeletingZeroS", In::List | In::PlainEntries, "column, (unused), value",
     "Drops the rows on show that hold the value", dropShownRowsWithValue},
    {"DelTik", In::PlainLists, "column", "Drops the rows on show that are ticked in the column", dropTickedRows},
};
