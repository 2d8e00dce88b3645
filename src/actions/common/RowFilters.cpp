// Commands that take rows out of a list by what their cells hold. Amounts compare as numbers ("250" is "250.0"), the
// values that a script names as texts ("0" is not "0.00").
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "session/Session.h"
#include "toolkit/values/SameWords.h"

namespace {

struct SettledRule {
    bool always = false;            // else only when the filter asked to hide zero balances
    bool creditIsNegative = false;  // the two amounts add up to 0; else they are equal
};

void dropSettledRows(Call& call, const SettledRule& rule) {
    if (!rule.always && !call.form.filter.FilterHideZeroBalance) return;
    const Items names = commaItems(call.p1);
    const Column debit = Column::byField(call.rows(), names[0]), credit = Column::byField(call.rows(), names[1]);
    keepRows(call.rows(), [&](int row) {
        return debit.amount(row) != (rule.creditIsNegative ? -credit.amount(row) : credit.amount(row));
    });
}

void dropByComparison(Call& call) {
    const Items items = commaItems(call.p1);
    const Column column = Column::byField(call.rows(), items[0]);
    const bool dropsEqual = items[1] == u"=";
    const QString value = items[2];
    keepRows(call.rows(), [&](int row) { return sameWords(column.text(row), value) != dropsEqual; });
}

void dropShownRowsWithValue(Call& call) {
    const Items items = commaItems(call.p1);
    const Column column = Column::byName(call.grid(), items[0]);
    const QString value = items[2];
    keepRows(call.grid(), [&](int row) { return !sameWords(column.text(row), value); });
}

void dropTickedRows(Call& call) {
    const Column tick = Column::byName(call.grid(), commaItems(call.p1)[0]);
    keepRows(call.grid(), [&](int row) { return tick.text(row).isEmpty(); });
}

}  // namespace

extern const Commands rowFilterCommands = {
    {"DeletingMondeh", In::List, "debit column, credit column",
     "Drops the rows whose two amounts are equal, when the filter hides zero balances", with(dropSettledRows, {})},
    {"DeletingMondeh", In::List2 | In::TabbedList, "debit column, credit column",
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
