// Points for a balance by the days that it stood, and figures that another definition works out for each row. Such a
// definition gets and answers its values in variables; the answer is emptied first, so no row inherits another's.
#include "forms/list/engines/Figures.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Turns balances into points, and fills columns with answers from other definitions. For the
// points, a closing row carries the last balance to the end date, stretchesOf() measures the spans
// between dates, and the result goes on the row where a span ends. For the answers, a row's values
// are put in variables, answerOf() runs the definition, and the row takes what it left.
// Variable.Emtiaz links the two: scoring can leave its total there, and askScores() reads its
// answers there. Another command writes shares in percent.
const QString scoreVariable = QStringLiteral("Variable.Emtiaz");

struct ScoreColumns {
    Column date, balance, days, score;
    Amount divisor;
};

// The first four items are columns and the fifth is the divisor, read as a whole number; later
// items are left to the caller.
ScoreColumns scoreColumns(GridTable& grid, const Items& items) {
    const auto [date, balance, days, score] = fieldsOf<4>(grid, items);
    return {date, balance, days, score, Amount(double(CleanTextToInt64(items[4])))};
}

QString endOfPeriod(FilterAnswer& filter) {
    // This refers to the form's own filter, so today's date stays there for whatever reads the
    // filter afterwards.
    QString& end = filter.FilterUpperDate;
    if (end.trimmed().isEmpty()) end = todayText();
    return end.trimmed();
}

void appendClosingRow(GridTable& grid, const ScoreColumns& columns, const QString& date) {
    // rowCount() is the index just after the last row. The balance is copied from the row above,
    // so there must be a data row already; both callers check that.
    const int row = grid.rowCount();
    growTo(grid, row);
    columns.date.set(row, date);
    columns.balance.set(row, columns.balance.text(row - 1));
}

struct Stretch {  // from the last row of one date to the first of the next, which is `row`
    int row;
    qint64 days;
    Amount score;
};

// Also sets all days and scores to 0. A stretch that ends on no date has no days.
std::vector<Stretch> stretchesOf(const ScoreColumns& columns, int lastRow) {
    // Later only rows where a stretch ends are written, so the others would keep old figures
    // without this.
    for (int row = 1; row <= lastRow; ++row) {
        columns.days.set(row, zeroText);
        columns.score.set(row, zeroText);
    }
    std::vector<Stretch> stretches;
    for (const RowRun run : rowRuns({columns.date}, lastRow)) {
        const QString from = columns.date.text(run.first), to = columns.date.text(run.last + 1);
        // The final row has no later date to end a stretch, so it starts none; rows without a date
        // are passed over too.
        if (from.isEmpty() || run.first == lastRow) continue;
        const qint64 days = to.isEmpty() ? 0 : dayOf(from).daysTo(dayOf(to));
        // Takes the balance of the date's last row, as that one stood until the next date.
        // Example: 1000 from 1403/01/01 to 1403/01/11 with divisor 100 gives 10 days and 10 * 1000
        // / 100 = 100.
        stretches.push_back(
            {run.last + 1, days, Amount(double(days)) * columns.balance.amount(run.last) / columns.divisor});
    }
    return stretches;
}

struct ScoreRule {
    bool upToToday = false;  // false: up to the filter's date
    bool storesTotal = true;
    SideDecimals decimals = SideDecimals::General;
};

void scoreBalances(ListCall& call, const ScoreRule& rule) {
    GridTable& grid = call.grid();
    const ScoreColumns columns = scoreColumns(grid, commaItems(call.p1));
    const QString end = rule.upToToday ? todayText() : endOfPeriod(call.form.filter);
    const BulkWrite writing(grid);
    // Without a row at the end date, the last balance would earn nothing for its remaining days. A
    // last row that has this date already closes the stretch itself.
    if (dataRowCount(grid) > 0 && columns.date.text(dataRowCount(grid)) != end) appendClosingRow(grid, columns, end);
    Amount total;
    for (const Stretch& stretch : stretchesOf(columns, dataRowCount(grid))) {
        columns.days.set(stretch.row, QString::number(stretch.days));
        columns.score.set(stretch.row, amountText(stretch.score, rule.decimals));
        // Adds the scores before rounding, so the total can differ a little from the sum of the
        // cells.
        total += stretch.score;
    }
    if (rule.storesTotal) call.setValue(scoreVariable, roundedText(total));
}

void scoreWithAdjustments(ListCall& call) {
    GridTable& grid = call.grid();
    const Items items = commaItems(call.p1);
    const ScoreColumns columns = scoreColumns(grid, items);
    const Column added = Column::byField(grid, u"ScoreP"), taken = Column::byField(grid, u"ScoreM");
    // Comes before the check for an empty list, so the filter gets its date in that case too.
    const QString end = endOfPeriod(call.form.filter);
    if (dataRowCount(grid) == 0) return;
    const BulkWrite writing(grid);
    appendClosingRow(grid, columns, end);
    const int last = dataRowCount(grid);
    for (const Stretch& stretch : stretchesOf(columns, last)) {
        // The closing row may repeat the date above it. The final stretch then points one row past
        // the data, and without a date there it scores 0, which brings it back to the last row.
        const int row = stretch.score.isZero() ? last : stretch.row;
        columns.days.set(row, QString::number(stretch.days));
        // The adjustments are read from the row above the one written, since the closing row has
        // none of its own.
        columns.score.set(row, roundedText(stretch.score + added.amount(row - 1) - taken.amount(row - 1)));
    }
    // The three names go together: with a sixth item, the seventh and eighth are read as well.
    if (items.size() <= 5) return;
    const QString balanceName = items[7].trimmed();
    const auto addUp = [&](const QString& name, const Column& column) {
        // Adds to what the variable holds, so lists that run one after another build a common
        // total. The balance is replaced instead.
        const Amount before = amountOrZero(call.value(name));
        call.setValue(name, (before + sumOfRun(column, {1, last})).text());
    };
    addUp(items[5].trimmed(), columns.score);
    addUp(items[6].trimmed(), columns.days);
    call.setValue(balanceName, grid.GetByField(u"Mondeh", last));
}

void writePercentages(ListCall& call) {
    GridTable& grid = call.grid();
    const Items items = commaItems(call.p1);
    const Column value = Column::byField(grid, items[0]), percent = Column::byField(grid, items[1]);
    qint64 total = 0;
    for (const int row : grid.dataRows()) total += wholeNumber(value, row);
    // Avoids a division by 0 and leaves the percent cells as they are; values that cancel each
    // other out end here too.
    if (total == 0) return;
    forRows(grid,
            [&](int row) { percent.set(row, numberText(double(wholeNumber(value, row)) / double(total) * 100)); });
}

// The caller must set the definition's inputs before this. The answer is read back only after the
// definition has run with the form's filter.
QString answerOf(const Call& call, const QString& definition, const QString& variable) {
    call.setValue(variable, {});
    ShowObject(definition.trimmed(), {}, {}, call.form.filter);
    return call.value(variable).trimmed();
}

template <class Visit>
void forRowsWaiting(GridTable& rows, Visit visit) {
    // The rows are counted once, before the first visit. A visit that returns early skips just its
    // own row.
    const int last = dataRowCount(rows);
    const WaitBoxGuard waiting(last);
    for (int row = 1; row <= last; ++row) {
        StepWaitBox(row - 1);
        visit(row);
    }
}

struct AskRule {                // both hold for the rows on show only
    bool splitsBySign = false;  // three columns are handed over, and an answer below 0 has a column of its own
    bool onlyDeposits = false;  // only a fixed account, and details with "070" in their code
};

void askScores(ListCall& call, const AskRule& asked) {
    const bool onShow = call.state.RDataBreak;
    const AskRule rule = onShow ? asked : AskRule();
    GridTable& rows = call.active();
    const Items items = commaItems(call.p1);
    const auto column = [&](int item) { return Column::byName(rows, items[item]); };
    const int handedOver = rule.splitsBySign ? 3 : 2;
    // The targets follow the columns handed over. With the split, items 1 to 3 are handed over, 4
    // takes answers below 0 and 5 the others; without it, items 1 and 2 are handed over and 3
    // takes each answer.
    const Column belowZero = column(handedOver + 1), other = rule.splitsBySign ? column(handedOver + 2) : belowZero;
    forRowsWaiting(rows, [&](int row) {
        if (onShow) rows.setCurrentRow(row);
        for (int item = 1; item <= handedOver; ++item)
            call.setValue("Variable." + items[item].trimmed(), column(item).text(row));
        // The variables are set by now, but the definition doesn't run and the target cells keep
        // what they had.
        if (rule.onlyDeposits && (column(1).text(row) != u"111601" || !column(3).text(row).contains(u"070"))) return;
        // The sign is looked for in the text: -12 goes to belowZero, while 12, 0 and an empty
        // answer go to other.
        const QString score = answerOf(call, items[0], scoreVariable);
        (score.contains(u'-') ? belowZero : other).set(row, score);
    });
    // Comes after the loop, so that the footer is worked out with the new answers.
    if (onShow) rows.CalCulateFooter();
}

void askChequeSums(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const Column code = Column::byField(rows, items[0]), target = Column::byField(rows, items[1]);
    call.state.TableIsEmpty = false;
    forRowsWaiting(rows, [&](int row) {
        call.setValue("Variable.SubjectCode", code.text(row));
        // The answer is written as the text that it is, without the rounding in
        // askOverdueTotals().
        target.set(row, answerOf(call, items[2], "Variable.MabChk"));
    });
}

void askOverdueTotals(ListCall& call) {
    TRamTable& rows = call.memory();
    const Column code = Column::byField(rows, u"SubjectCode"), target = Column::byField(rows, call.p2);
    // A copy from before the loop, so the rows share one end date even if a definition changes the
    // form's filter.
    const QString upperDate = call.form.filter.FilterUpperDate.trimmed();
    forRowsWaiting(rows, [&](int row) {
        if (code.text(row).isEmpty()) return;
        call.setValue("Variable.SubjectCode", code.text(row));
        call.setValue("Variable.TaTarikh", upperDate.isEmpty() ? QStringLiteral("2999/12/29") : upperDate);
        // Settlement in Debts.cpp leaves its total in this variable. The answer is rounded before
        // it's written.
        target.set(row, roundedText(amountOrZero(answerOf(call, call.p1, "Variable.OverdueTotal"))));
    });
    call.state.RDataBreak = false;
}

constexpr const char* scoreItems = "date column, balance column, days column, score column, divisor";
constexpr const char* adjustedItems =
    "date column, balance column, days column, score column, divisor[, value of scores, of days, of the balance]";
constexpr const char* adjustedEffect = "Scores each balance by its days, with ScoreP added and ScoreM taken";
constexpr const char* askItems = "definition, column, column, target column";
constexpr const char* askEffect = "Runs a definition for each row and writes the Variable.Emtiaz that it leaves";
constexpr const char* splitItems = "definition, column, column, column, target below 0, other target";
constexpr const char* chequeItems = "account column, target column, definition";
constexpr const char* chequeEffect = "Runs a definition for each account and writes the Variable.MabChk that it leaves";

}  // namespace

// Emtiaz stands here twice: the kind of list decides whether the filter's date or today ends the
// count. ControlMoavagh gets its definition and column in p1 and p2, where the others split p1 at
// commas.
extern const Commands listScoreCommands = {
    {"Emtiaz", In::PlainLists, scoreItems,
     "Scores each balance by its days up to the filter's date; the total goes to Variable.Emtiaz",
     with(scoreBalances, {})},
    {"Emtiaz", In::TabbedList, scoreItems, "Scores each balance by its days up to today, not rounded",
     with(scoreBalances, {.upToToday = true, .storesTotal = false, .decimals = SideDecimals::All})},
    {"Emtiaz_Gh", In::PlainLists, adjustedItems, adjustedEffect, scoreWithAdjustments},
    {"Emtiaz_GhAval", In::PlainLists, adjustedItems, adjustedEffect, scoreWithAdjustments},
    {"DarsadGridBed", In::List2, "value column, percent column", "Writes each row's part of the total in percent",
     writePercentages},
    {"ExecuteEmtiaz", In::PlainLists, askItems, askEffect, with(askScores, {})},
    {"ExecuteMjodiFifo", In::List, askItems, askEffect, with(askScores, {})},
    {"ExecuteAvgTest", In::List2, askItems, askEffect, with(askScores, {})},
    {"ExecuteEmtiazGH", In::List, splitItems,
     "Runs a definition for each row with three of its columns; the sign of the Variable.Emtiaz that it leaves "
     "chooses the column for it",
     with(askScores, {.splitsBySign = true})},
    {"ExecuteEmtiazGHAval", In::List, splitItems,
     "Runs a definition for each detail with 070 of account 111601; the sign of the Variable.Emtiaz that it "
     "leaves chooses the column for it",
     with(askScores, {.splitsBySign = true, .onlyDeposits = true})},
    {"ExeChkMoavagh", In::PlainLists, chequeItems, chequeEffect, askChequeSums},
    {"ExeChkBargashti", In::List, chequeItems, chequeEffect, askChequeSums},
    {"ExeChkKarj", In::List, chequeItems, chequeEffect, askChequeSums},
    {"ControlMoavagh", In::PlainLists, "definition; target column",
     "Runs a statement of open items for each account and writes what is overdue", askOverdueTotals, twoPacked},
};
