// Ticking the rows on show, for the scripts that run over them. Any text is a tick, but a check box shows "-" and the
// total of ticked rows counts nothing else; the commands that tick wholesale write "*".
#include "actions/engines/rows/Ticks.h"
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "forms/list/ListRows.h"
#include "pickers/TypedText.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

const QString star = QStringLiteral("*"), dash = QStringLiteral("-");

Column tickColumn(const Call& call, const QString& name = {}) {
    return Column::byName(call.grid(), name.trimmed().isEmpty() ? QStringLiteral("Selected") : name);
}

// A row that the grid's filter hides can lose its mark, but gets none: scripts would work on it unseen.
void markRows(const Call& call, const Column& column, const QString& mark, const std::function<bool(int row)>& test) {
    const BulkWrite writing(call.grid());
    for (int row = 1, last = dataRowCount(call.grid()); row <= last; ++row)
        if (test(row) && (mark.isEmpty() || !call.grid().rowState(row).Hidden)) column.set(row, mark);
}

bool everyRow(int) {
    return true;
}

void markAll(Call& call, const QString& mark) {
    markRows(call, tickColumn(call, call.p1), mark, everyRow);
}

void tickFilled(Call& call) {
    const Column value = Column::byName(call.grid(), call.p1);
    markRows(call, tickColumn(call), star,
             [&](int row) { return !value.text(row).isEmpty() && value.text(row) != u"0"; });
}

void tickFirstRun(Call& call) {
    GridTable& grid = call.grid();
    const Column value = Column::byName(grid, call.p1);
    const QString key = value.text(grid.currentRow());
    int first = 1;
    while (first < grid.rowCount() && value.text(first) != key) ++first;
    int behind = first;
    while (behind < grid.rowCount() && value.text(behind) == key) ++behind;
    markRows(call, tickColumn(call), dash, [&](int row) { return row >= first && row < behind; });
    grid.RowMove(behind);
}

void tickReceipt(Call& call) {
    static constexpr Phrase title{u"شماره رسید را وارد نمائید", u"Enter the receipt number", u"أدخل رقم الإيصال"},
        label{u"شماره رسید", u"Receipt number", u"رقم الإيصال"};
    const QString number = tidyTyped(askValue(title, label));
    if (number.isEmpty()) return;
    const Column value = Column::byName(call.grid(), call.p1);
    markRows(call, tickColumn(call), dash, [&](int row) { return latinDigits(value.text(row)) == number; });
}

void keepAndMarkFound(ListCall& call) {
    static constexpr Phrase title{u"عبارت مورد جستجو", u"Search phrase", u"عبارة البحث"},
        nothing{u"موردی پیدا نشد", u"Nothing was found", u"لم يتم العثور على شيء"};
    const QString phrase = tidyTyped(askValue(title, QStringLiteral(" ")));
    if (phrase.isEmpty()) return;
    GridTable& grid = call.grid();
    const Column mark = Column::byField(grid, call.p1), name = Column::byField(grid, u"MaterialName"),
                 debit = Column::byField(grid, u"Bedehkar"), credit = Column::byField(grid, u"Bestankar");
    if (phrase == u"**") return markRows(call, mark, {}, everyRow);
    const QString amount = StripSeparators(phrase);
    bool found = false;
    keepRows(grid, [&](int row) {
        const bool matches = containsTyped(name.text(row), phrase) || StripSeparators(debit.text(row)) == amount ||
                             StripSeparators(credit.text(row)) == amount;
        found |= matches;
        return matches;
    });
    if (found) markRows(call, mark, QStringLiteral("0000"), everyRow);
    call.window.focusCell({}, 1);
    if (!found) ShowInfoBox(nothing);
}

void showTickedTotal(ListCall& call) {
    static constexpr Phrase summary{u"جمع کل :  %1/ تعداد :  %2", u"Total:  %1 / Count:  %2",
                                    u"المجموع:  %1 / العدد:  %2"};
    const auto [total, count] = sumOfTicked(call.grid(), call.p1);
    call.state.LblMondeh = summary.text().arg(moneyOnScreen(FormatThousands(total.rounded(4).text()))).arg(count);
}

void visitRows(Call& call) {
    for (const int row : call.grid().dataRows()) call.grid().setCurrentRow(row);
}

}  // namespace

extern const Commands listTickCommands = {
    {"SelectAll", In::Lists, "[column]", "Ticks every row", with(markAll, star)},
    {"DeSelectAll", In::Lists, "[column]", "Takes every tick away", with(markAll, {})},
    {"SelectAllIf", In::List, "column", "Ticks the rows in which the column is neither empty nor 0", tickFilled},
    {"SelectAllRow", In::List | In::TabbedList, "column",
     "Ticks the first run of rows with the current row's value, and goes to the row behind it", tickFirstRun},
    {"SelectRow", In::Lists, "column", "Asks for a receipt number and ticks the rows that hold it", tickReceipt},
    {"SelectTick", In::List, "field for the mark",
     "Asks for part of an item's name or an amount, keeps those rows and marks them; \"**\" takes the marks away",
     keepAndMarkFound},
    {"showTick", In::PlainLists, "column of ticks, column of amounts",
     "Shows total and number of the rows whose box is ticked in the tool strip", showTickedTotal},
    {"RowHight", In::Lists, "", "Makes each row in turn the current one, with its events", visitRows},
};
