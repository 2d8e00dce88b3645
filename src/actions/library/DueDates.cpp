// Due dates typed as month and day: in autumn "0115" is next year's, since nobody takes a cheque that was due last
// spring. And the day on which several cheques are due on average.
#include "actions/Command.h"
#include "actions/Parameters.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/Ticks.h"
#include "catalog/LongAgo.h"
#include "dialogs/tools/DueDate.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Dates.h"

#include <QHash>

#include <algorithm>

namespace {

bool hasTypedYear(const QString& keys) {
    constexpr int digitsOfMonthAndDay = 4;
    const auto digits = std::ranges::count_if(keys, [](QChar key) { return key.isDigit(); });
    return digits > digitsOfMonthAndDay || keys.size() - digits > 1;
}

// The year that month and day alone stand for.
int usualYear(const CalendarDay& due, const CalendarDay& paper) {
    constexpr int months = 12;
    const int last = due.month + monthsPastDue;
    const CalendarDay lastPaper{paper.year + (last - 1) / months, (last - 1) % months + 1, due.day};
    return dateText(lastPaper) < dateText(paper) ? paper.year + 1 : paper.year;
}

// Due dates whose year wasn't typed, by the id of their row. They follow the date of their paper.
struct WithoutYear {
    QHash<int, QString> dues;
};

QString& withoutYear(Call& call) {
    const GridTable& rows = call.grid();
    return call.form.own<WithoutYear>().dues[rows.rowId(rows.currentRow())];
}

QString inUsualYear(CalendarDay due, const CalendarDay& paper) {
    due.year = usualYear(due, paper);
    due.day = std::min(due.day, daysInMonth(calendarOf(due.year), due.year, due.month));
    return dateText(due);
}

// A year that somebody typed earlier stays. Any other follows month and day anew: who corrects next spring's 0115 to
// 1115 means this winter. An empty field proposes today, which says nothing of the year.
void nameDueYear(Call& call) {
    call.result = call.value(call.p1);
    const bool isInRow = leftCell().has_value(), hasYear = hasTypedYear(typedKeys().text);
    if (isInRow && (hasYear || leftCell()->changed)) withoutYear(call).clear();  // also by the same date, with its year
    if (hasYear || typedKeys().text.isEmpty() || (isInRow && !leftCell()->changed)) return;
    const QString& working = session().WorkingDate;
    const QString before = isInRow ? leftCell()->before : typedKeys().entered;
    const std::optional<CalendarDay> paper = readDateText(call.value(call.p2)), stood = readDateText(before),
                                     today = readDateText(working);
    const std::optional<CalendarDay> due = readDateText(call.result);
    if (!due || !paper || !today || due->year != stood.value_or(*today).year) return;
    const bool isProposed = !IsValidDateText(before) || before == working;
    if (!isProposed && stood->year != usualYear(*stood, *paper)) return;
    call.result = inUsualYear(*due, *paper);
    call.setValue(call.p1, call.result);
    if (isInRow) withoutYear(call) = call.result;
}

void followPaper(Call& call) {
    call.result = call.value(call.p2);
    QString& followed = withoutYear(call);
    const std::optional<CalendarDay> due = readDateText(followed), paper = readDateText(call.result);
    if (!due || !paper || call.value(call.p1) != followed) return;
    followed = inUsualYear(*due, *paper);
    call.setValue(call.p1, followed);
}

// Rows that are ticked, or marked by Shift and the arrow keys.
std::vector<int> chosenRows(const GridTable& grid) {
    std::vector<int> rows = tickedRows(grid);
    const auto* shown = dynamic_cast<const TZyStringGrid*>(grid.face());
    const QRect marked = shown && rows.empty() ? shown->block() : QRect();
    for (int row = marked.top(); marked.height() > 1 && row <= marked.bottom(); ++row)
        if (!grid.rowState(row).Hidden) rows.push_back(row);
    return rows;
}

// All rows that have the current one's text in the column `whose`; without such a column simply all.
std::vector<int> rowsOfDrawer(const GridTable& grid, const Column& whose) {
    std::vector<int> rows;
    const QString own = whose.text(grid.currentRow());
    for (const int row : grid.dataRows())
        if (!grid.rowState(row).Hidden && whose.text(row) == own) rows.push_back(row);
    return rows;
}

void tellAverageDue(Call& call) {
    static constexpr Phrase none{
        u"چکی با مبلغ و سررسید که هنوز وصول‌شدنی باشد نیست",
        u"There is no cheque with an amount and a due date that can still be paid",
        u"لا يوجد شيك بمبلغ واستحقاق يمكن صرفه بعد"};
    GridTable& grid = call.grid();
    const Column sum = Column::byField(grid, call.p2);
    const Items whose = itemsOf(call.p3, u",");
    std::vector<int> rows = chosenRows(grid);
    std::pair<QString, QString> drawer;
    if (rows.empty()) {
        rows = rowsOfDrawer(grid, Column::byField(grid, whose[0]));
        if (const TZyColumn* name = grid.ColumnByField(whose.value(1))) drawer = {name->Title, name->Value().trimmed()};
    }
    std::erase_if(rows, [&](int row) { return sum.amount(row).isZero(); });
    if (rows.empty()) return ShowInfoBox(drawer.second.isEmpty() ? none.text() : drawer.second + ": " + none.text());
    showDueDate(grid, call.p1.trimmed(), call.p2.trimmed(), rows, drawer);
}

}  // namespace

extern const Commands dueDateFunctions = {
    {"DueFrom", In::Library, "due date; date of its paper",
     "A due date that was typed without a year is this year's, or next year's if it lies more than a month before its "
     "paper",
     nameDueYear},
    {"DueFollows", In::Library, "due date; date of its paper",
     "When the paper's date is typed behind the due date of the same row: the due date takes the year that DueFrom would "
     "give it now, unless its year was typed",
     followPaper},
    {"AverageDue", In::Library, "due date field; amount field; [field[,field with its name]]",
     "Shows when the ticked or marked rows are due on average; without any all that have the current row's text in the "
     "third field",
     tellAverageDue},
};
