// A list as the chooser of the year, month, day, production period or cost centres to work in. The choice holds for
// the whole program until the next one.
#include "actions/Command.h"
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/Ticks.h"
#include "forms/list/ListCall.h"
#include "session/Session.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

namespace {

// Turns the current or ticked rows of a list into the session's active period or cost centre
// condition. One handler, choosePeriod, serves the period commands; the rule's member pointers
// tell it which session field to set and which copy to keep in the list's own state.
// stopWithoutChoice tests those copies, or the session's condition for cost centres, so ControlSet
// has to run after the choosing command. markRow stands apart: it works on the memory table and
// remembers the row in SelRow.
struct PeriodRule {
    QString Session::* active = nullptr;
    QString ListState::* chosenHere = nullptr;  // period of this list, for which ControlSet asks
    bool required = false;                      // an empty cell stops the script and changes nothing
    bool alwaysOnShow = false;                  // false: a list that shows nothing yet answers from the table in use
};

// After a sort or a search the memory table has another row under the current row's number.
void choosePeriod(ListCall& call, const PeriodRule& rule) {
    GridTable& rows = rule.alwaysOnShow || dataRowCount(call.grid()) > 0 ? call.grid() : call.active();
    // The row number comes from the grid even when the value is read from the table in use, so
    // both must have their rows in the same order.
    const QString value = Column::byField(rows, call.p1).text(call.grid().currentRow());
    // Stored before the test for an empty cell, so ControlSet judges the row that is current now,
    // while the session keeps its former period if the value is required and missing.
    if (rule.chosenHere) call.state.*rule.chosenHere = value;
    if (rule.required && value.isEmpty())
        scriptState().ListActionsEnabled = false;
    else
        session().*rule.active = value;
}

// Ticked rows with the centres 10 and 20 give two comparisons of the same field, joined by Or. No
// brackets are put round the whole, so whoever combines it with And has to add them. Without ticks
// the condition becomes empty, which ControlSet takes as no choice.
void chooseCentres(ListCall& call) {
    const Items items = commaItems(call.p1);
    const Column centre = Column::byName(call.grid(), items[1]);
    QStringList conditions;
    for (const int row : tickedRows(call.grid())) conditions << sql("%c=%s", items[0], centre.text(row));
    session().ActiveMarkaz = conditions.join(QStringLiteral(" Or "));
}

void stopWithoutChoice(ListCall& call) {
    const QHash<QString, QString> choices{{"ActiveDay", call.state.DaySelect},
                                          {"ActiveMonth", call.state.MonthSelect},
                                          {"ActiveMarkaz", session().ActiveMarkaz}};
    // A name outside the three lets the script go on. The flag is written in both cases, so a
    // choice that was made also sets it to true again.
    scriptState().ScriptContinue = !choices.contains(call.p1) || !choices[call.p1].trimmed().isEmpty();
}

// The parameter has three forms: the name of a placeholder, a row number as it stands, or "column,
// value, number column". The last looks for the first row of the memory table whose column agrees
// with the value and answers that row's number column. Without a match the answer is empty.
QString numberOfMarkedRow(const ListCall& call) {
    if (call.p1 == u"ActiveDay" || call.p1 == u"ActiveMonth" || call.p1 == u"ActiveMonthL")
        return placeholderNamed(call.p1);
    if (!call.p1.contains(u',')) return call.p1;
    const Items items = commaItems(call.p1);
    const Column key = Column::byField(call.memory(), items[0]), number = Column::byField(call.memory(), items[2]);
    for (const int row : call.memory().dataRows())
        if (sameWords(key.text(row), items[1])) return number.text(row);
    return {};
}

void markRow(ListCall& call) {
    // SelRow takes the number even if it isn't positive; then no row is marked.
    const int row = call.state.SelRow = int(CleanTextToInt64(numberOfMarkedRow(call)));
    // The mark goes into the memory table, so the rows have to be loaded before this and moved to
    // the grid after it. showMemoryRows shades marked rows once it has copied them.
    if (row > 0) Column::byField(call.memory(), u"NotSum").set(row, notSummedMark.toString());
}

}  // namespace

// SetMonth has a rule for each kind of list: plain lists insist on a value, the tabbed one accepts
// an empty cell. SetMonthL shares MonthSelect with it, so ControlSet for ActiveMonth looks at
// whichever ran last.
extern const Commands listPeriodCommands = {
    {"SetYear", In::PlainLists, "column",
     "The current row's value becomes the fiscal year; an empty one stops the script",
     with(choosePeriod, {.active = &Session::ActiveYear, .required = true})},
    {"SetMonth", In::PlainLists, "column",
     "The current row's value becomes [ActiveMonth]; an empty one stops the script",
     with(choosePeriod, {.active = &Session::ActiveMonth, .chosenHere = &ListState::MonthSelect, .required = true})},
    {"SetMonth", In::TabbedList, "column", "The value of the current row on show becomes [ActiveMonth]",
     with(choosePeriod,
          {.active = &Session::ActiveMonth, .chosenHere = &ListState::MonthSelect, .alwaysOnShow = true})},
    {"SetMonthL", In::PlainLists, "column", "The current row's value becomes [ActiveMonthL]",
     with(choosePeriod, {.active = &Session::ActiveMonthL, .chosenHere = &ListState::MonthSelect})},
    {"SetDay", In::PlainLists, "column", "The current row's value becomes [ActiveDay]",
     with(choosePeriod, {.active = &Session::ActiveDay, .chosenHere = &ListState::DaySelect})},
    {"SetDoreh", In::Lists, "column", "The value of the current row on show becomes [ActiveDorehCode]",
     with(choosePeriod, {.active = &Session::ActiveDorehCode, .alwaysOnShow = true})},
    {"SetMarkaz", In::Lists, "field, column", "[ActiveMarkaz] becomes the condition for the ticked cost centres",
     chooseCentres},
    {"ControlSet", In::Lists, "ActiveDay, ActiveMonth or ActiveMarkaz",
     "Stops the script when that day, month or cost centre wasn't chosen", stopWithoutChoice},
    {"RowColor", In::Lists, "row number, or ActiveDay, ActiveMonth, ActiveMonthL, or: column, value, number column",
     "Marks one row as not summed; the list opens on it", markRow},
};
