// Totals of a run of equal keys, in one of its own rows or in a new one below it. The row that has them gets the Tag 1.
#include "actions/engines/stock/StockWalk.h"
#include "catalog/PaperFields.h"
#include "forms/list/engines/Reading.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Each row counts as often as `times` says: 1, 0 or -1.
template <class Times>
Amount weightedSum(const Column& column, RowRun run, Times times) {
    // Only the sign of the factor is used. Amounts 100, 30 and 50 with factors 1, -1 and 0 give
    // 70; the amount of the row with 0 isn't read.
    Amount sum;
    for (int row = run.first; row <= run.last; ++row)
        if (const int factor = times(row)) sum += factor > 0 ? column.amount(row) : -column.amount(row);
    return sum;
}

// Which amount column is netted beside the commission, and which row of the run gets the result.
struct CommissionRule {
    QStringView sales;
    bool intoLast = false;
};

// Sales count up and returns count down, for the amount column as for the commission. The result
// replaces the figures of one row of the run; the other rows keep theirs, and the Tag marks the
// one with totals.
void totalCommissions(ListCall& call, const CommissionRule& rule) {
    TRamTable& rows = call.memory();
    const auto column = [&](QStringView name) { return Column::byField(rows, name); };
    const Items items = commaItems(call.p1);
    const QString sale = items[0].trimmed(), giveBack = items[1].trimmed();
    const Column kind = column(u"AType"), sales = column(rule.sales), commission = column(u"VizitorPrice");
    const Column tag = column(u"Tag");
    // Sales give 1, returns -1, other kinds 0. Were both items the same kind, the two comparisons
    // would cancel out and its rows would count for nothing.
    const auto sign = [&](int row) { return int(kind.text(row) == sale) - int(kind.text(row) == giveBack); };
    for (const RowRun run : rowRuns({column(u"VizitorCode")}, dataRowCount(rows))) {
        const int row = rule.intoLast ? run.last : run.first;
        // The sum is complete before set() overwrites a cell that may have gone into it, so the
        // row can be source and target. A second pass over the same rows could add the earlier
        // result in again.
        for (const Column& sum : {sales, commission}) sum.set(row, roundedText(weightedSum(sum, run, sign)));
        tag.set(row, oneText);
    }
}

// The first row of an account gets the result whatever kind it has itself. An account without a
// row of the wanted kind still gets H1 = 0, zero sums and the Tag, in place of its first row's own
// amounts.
void totalOneKind(ListCall& call) {
    TRamTable& rows = call.memory();
    const auto column = [&](QStringView name) { return Column::byField(rows, name); };
    const QString wanted = commaItems(call.p1)[0].trimmed();
    const Column kind = column(u"AType"), count = column(u"H1"), tag = column(u"Tag");
    const std::vector<Column> sums{column(u"F1"), column(u"F2"), column(invoiceMoney::onAccount)};
    const auto isWanted = [&](int row) { return int(kind.text(row) == wanted); };
    for (const RowRun run : rowRuns({column(u"SubjectCode")}, dataRowCount(rows))) {
        int found = 0;
        for (int row = run.first; row <= run.last; ++row) found += isWanted(row);
        count.set(run.first, QString::number(found));
        for (const Column& sum : sums) sum.set(run.first, roundedText(weightedSum(sum, run, isWanted)));
        tag.set(run.first, oneText);
    }
}

// Rows with AType 1 count, and their SType decides the column. Bedehkar 100 with SType 2 and 40
// with SType 3 give Naghd 100, chekk 40, havale 0 and Jaam 140.
void totalReceipts(ListCall& call) {
    GridTable& grid = call.grid();
    const auto column = [&](QStringView name) { return Column::byName(grid, name); };
    const Column kind = column(u"AType"), means = column(u"SType"), amount = column(u"Bedehkar");
    const Column all = column(u"Jaam"), tag = column(u"Tag");
    const std::pair<QStringView, Column> targets[] = {
        {u"2", column(u"Naghd")}, {u"3", column(u"chekk")}, {u"4", column(u"havale")}};
    const std::vector<RowRun> runs = rowRuns({column(u"F4")}, dataRowCount(grid));
    forRows(grid, [&](int row) { tag.set(row, zeroText); });
    const BulkWrite writing(grid);
    for (const RowRun run : runs) {
        std::vector<Amount> sums;
        for (const auto& target : targets)
            sums.push_back(weightedSum(amount, run, [&](int row) {
                return int(kind.text(row) == oneText && means.text(row) == target.first);
            }));
        // Only a run at the very top is passed over when it has no receipts; it keeps Tag 0. A
        // later run without receipts still gets zeros and Tag 1.
        if (run.first == 1 && std::ranges::all_of(sums, &Amount::isZero)) continue;
        for (size_t at = 0; at < sums.size(); ++at) targets[at].second.set(run.first, sums[at].text());
        all.set(run.first, (sums[0] + sums[1] + sums[2]).text());
        tag.set(run.first, oneText);
    }
}

void keepSumsOfRuns(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const std::vector<Column> sums = joinedFields(rows, items[1]);
    // Found once, before a cell changes, and used by both steps below. The sums go into the last
    // row of a run, so keepOneOfEachRun has to keep the last row too.
    const std::vector<RowRun> runs = rowRuns(joinedFields(rows, items[0]), dataRowCount(rows));
    for (const RowRun run : runs)
        for (const Column& sum : sums) sum.set(run.last, roundedText(sumOfRun(sum, run)));
    keepOneOfEachRun(rows, runs, /*last*/ true);
}

// The second column isn't compared: it is blanked wherever the key repeats, even where its own
// value differs. The runs are found before the first cell is blanked, as blanking would otherwise
// part them.
void blankRepeatedKeys(ListCall& call) {
    const auto [key, second] = fieldsOf<2>(call.memory(), commaItems(call.p1));
    for (const RowRun run : rowRuns({key}, dataRowCount(call.memory())))
        for (int row = run.first + 1; row <= run.last; ++row)
            for (const Column& column : {key, second}) column.set(row, {});
}

// "AType:9;59"
struct ListedKinds {
    ListedKinds(GridTable& rows, const QString& text)
        : column(Column::byField(rows, itemsOf(text, u":")[0])), values(itemsOf(itemsOf(text, u":")[1], u";").all()) {}
    // Compares the whole text of the cell: with the kinds 9 and 59, "59" is held and "5" isn't.
    bool hold(int row) const { return values.contains(column.text(row)); }

    Column column;
    QStringList values;
};

void addSignedTotals(ListCall& call, const SideDecimals& decimals) {
    TRamTable& rows = call.memory();
    const Items items = paddedItems(call.p1, 5);
    const Column amount = Column::byField(rows, items[0]), tag = Column::byField(rows, u"Tag");
    const ListedKinds adding(rows, items[2]), subtracting(rows, items[3]);
    const std::vector<Column> carried = listedFields(rows, items[4]);
    // A kind in both lists gives 1 - 1 = 0 and so drops out of the sum.
    const auto sign = [&](int row) { return int(adding.hold(row)) - int(subtracting.hold(row)); };
    NewRows totals(rows, call.grid());
    for (const RowRun run : rowRuns(joinedFields(rows, items[1]), dataRowCount(rows))) {
        const int total = totals.before(run.last + 1);
        // With "Null" in place of the amount column the rows are still made, with carried cells
        // and Tag but no sum.
        if (items[0] != u"Null") amount.set(total, amountText(weightedSum(amount, run, sign), decimals));
        copyCells(carried, run.first, total);
        tag.set(total, oneText);
    }
    totals.place();
}

void addTotalsOfFiveTypes(ListCall& call) {
    GridTable& grid = call.grid();
    const auto column = [&](const QString& name) { return Column::byName(grid, name); };
    const Column code = column("SubjectCode"), name = column("SubjectName"), tag = column("Tag");
    const Column type = column("F34"), amount = column("F35");
    const QStringList types{"1", "2", "3", "4", "5"};
    const std::vector<RowRun> runs = rowRuns({code}, dataRowCount(grid));
    // The whole grid is checked before the first total is written, so a bad figure stops the
    // command with the rows untouched. Rows of other types aren't checked, as they enter no sum.
    forRows(grid, [&](int row) {
        if (types.contains(type.text(row)) && !Amount::parseGrouped(amount.text(row)))
            throw notANumber(amount.text(row));
    });

    const BulkWrite writing(grid);
    NewRows totals(grid, grid);
    for (const RowRun run : runs) {
        const int total = totals.before(run.last + 1);
        copyCells({code, name}, run.first, total);
        // Goes through the run once for each type. Rows of type 3 with 40 and 60 give Tip3 = 100;
        // a type that doesn't occur gives 0.
        for (const QString& own : types)
            column("Tip" + own).set(total, weightedSum(amount, run, [&](int row) {
                                               return int(type.text(row) == own);
                                           }).text());
        tag.set(total, oneText);
    }
    totals.place();
}

constexpr const char* signedItems =
    "amount column or Null, key-key, column:kinds that add, column:kinds that subtract, columns to carry";

}  // namespace

extern const Commands listRunTotalCommands = {
    {"PorsantVizitor", In::List, "kind of sales, kind of returns",
     "Writes each visitor's net C1 and commission into his last row",
     with(totalCommissions, {.sales = invoiceMoney::total, .intoLast = true})},
    {"PorsantVizitor", In::List2, "kind of sales, kind of returns",
     "Writes each visitor's net C5 and commission into his first row",
     with(totalCommissions, {.sales = invoiceMoney::onAccount})},
    {"ScanHavaleh", In::PlainLists, "kind",
     "Writes number (H1) and sums (F1, F2, C5) of an account's rows of one kind into its first row", totalOneKind},
    {"JamNaghdOChek", In::List, "", "Writes the cash, cheques and transfers received from each F4 into its first row",
     totalReceipts},
    {"SumRow", In::PlainLists, "key[-key], column-column", "Keeps each run's last row, with the sums of these columns",
     keepSumsOfRuns},
    {"EmptySimple", In::PlainLists, "key column, second column", "Blanks both below the first row of each run",
     blankRepeatedKeys},
    {"SummingFactor", In::PlainLists, signedItems, "Puts a row with its net amount below each run",
     with(addSignedTotals, SideDecimals::General)},
    {"SummingFactor", In::TabbedList, signedItems, "Puts a row with its net amount, not rounded, below each run",
     with(addSignedTotals, SideDecimals::All)},
    {"5TipSelect", In::List, "", "Puts a row below each account with F35 summed by F34 into Tip1 to Tip5",
     addTotalsOfFiveTypes},
};
