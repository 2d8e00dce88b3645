// Columns of a list that are computed: from a formula, as a running total, or as a quantity in its packing units.
// Quantities count to three decimals; what is divided by no ratio is "0".
#include "actions/engines/rows/FormulaColumns.h"
#include "actions/engines/rows/Sides.h"
#include "forms/list/engines/Packs.h"
#include "forms/list/engines/RowWalk.h"
#include "toolkit/values/AmountRules.h"

#include <cmath>

namespace {

// Turns formulas, quantities and ratios into cells of a list, one row at a time. A command
// resolves the column names in its script text once, against the memory table or the grid, and
// then walks the rows with the columns it found. Plain formulas are handed to computeColumns,
// while the other commands evaluate, split or add up in their own loops. Running totals go through
// two passes: the total is written first and then read back from its cells to be split into packs.
// The table at the end decides which function serves a command and with which rule.
struct MathRule {
    RowsOf rows = RowsOf::EitherInUse;
    FormulaRule formula = {};
};

// Works on a copy of the rule's formula settings, because the table that is really in use decides
// which of them hold. Footers are handed over for booked amounts only.
void compute(ListCall& call, const MathRule& rule) {
    GridTable& rows = rowsOf(call, rule.rows);
    FormulaRule formula = rule.formula;
    if (formula.asBooked) formula.footers = &call.grid();
    QString assignments = call.p1;
    // The grid can be reached in two ways, by a rule that names it or by EitherInUse, so the test
    // looks at the table itself and not at the rule. In the grid filled cells are computed again,
    // and a third item is no fallback formula.
    if (&rows == &call.grid()) {
        formula.keepsFilledCells = formula.thirdIsFallback = false;
        // "New" in the place of the total column means that no total is wanted. It counts only for
        // a lone assignment and for rules that take either table: "Sum,[FCount]*[Fi],New" goes on
        // as "Sum,[FCount]*[Fi]". With a ";" in the text nothing is cut.
        const bool wantsNoTotal = rule.rows == RowsOf::EitherInUse && !assignments.contains(u';') &&
                                  commaItems(assignments).value(2) == u"New";
        if (wantsNoTotal) assignments = commaItems(assignments).all().first(2).join(u',');
    }
    const BulkWrite writing(rows);
    computeColumns(rows, dataRowCount(rows), assignments, formula);
}

// The extra column counts only in rows whose flag column says no, in Persian. Formula and extra
// are added before the sum is made whole, so 1.5 and 0.5 give 2.
void computeWithExtra(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const int target = shownOrFieldIndex(rows, items[0]);
    const RowFormula formula(rows, items[1]);
    const Column flag = Column::byField(rows, items[2]), extra = Column::byField(rows, items[3]);
    forRows(rows, [&](int row) {
        const Amount added = says(flag.text(row), u"خیر") ? extra.amount(row) : Amount();
        rows.setCell(target, row, wholeText(formula.EvalGridRowExpression(row) + added));
    });
}

// One target takes the value with its sign. Two targets share it by sign: the first named is for
// values below zero, the second for those above, which is why they are passed to setSides in
// reverse.
void computeBySign(ListCall& call) {
    const bool whole = call.p3.trimmed() == u"1" && call.packed.size() <= 3;
    const RowFormula formula(call.memory(), call.p2);
    const std::vector<Column> targets = joinedFields(call.memory(), call.p1);
    forRows(call.memory(), [&](int row) {
        const Amount value = roundedResult(formula.EvalGridRowExpression(row), whole);
        if (targets.size() == 1) return targets[0].set(row, value.text());
        setSides(targets[1], targets[0], row, value);
    });
}

// Needs two walks, as the total must be complete before the first row is written: 10, 20 and 30
// put 60 into each of the three rows. Only the finished total is rounded, not the parts.
void totalIntoRows(ListCall& call) {
    const auto columns = fieldsOf<2>(call.memory(), commaItems(call.p1));
    Amount total;
    forRows(call.memory(), [&](int row) { total += columns[1].amount(row); });
    const QString text = roundedText(total);
    forRows(call.memory(), [&](int row) { columns[0].set(row, text); });
}

// Packing units

Items allNames(const Call& call) {
    // A comma in the first value means that it holds all the names, and the other two values are
    // then ignored. Otherwise the three values are joined in order, and the last may itself hold
    // several names.
    return commaItems(call.p1.contains(u',') ? call.p1 : QStringList{call.p1, call.p2, call.p3}.join(u','));
}

// The names are bound by position: quantity, packs, rest, pieces a pack. A quantity of 26 at 12 a
// pack gives 2 packs and a rest of 2.
void splitInTwo(ListCall& call, const RowsOf& which) {
    GridTable& rows = rowsOf(call, which);
    const auto [quantity, whole, rest, ratio] = fieldsOf<4>(rows, allNames(call));
    forRows(rows, [&](int row) {
        // Quantity and ratio are both read before anything is written, so a target may be the
        // quantity column itself.
        const Packs split = packsOf(quantity.amount(row), ratio.amount(row));
        whole.set(row, QString::number(split.whole));
        rest.set(row, split.rest.text());
    });
}

void splitInThree(ListCall& call) {
    // Must come before allNames, which looks for a comma to tell whether the first value holds all
    // the names. "a;b,c,d;e,f" becomes six names in the order in which they are bound below.
    call.p1.replace(u';', u',');
    const auto [quantity, cartons, packs, pieces, perPack, perCarton] = fieldsOf<6>(call.memory(), allNames(call));
    const ThreeUnits units{cartons, packs, pieces, perPack, perCarton};
    forRows(call.memory(), [&](int row) { units.write(row, quantity.text(row)); });
}

// Running totals

struct RunningRule {
    bool rounds = true;  // each total is rounded, and carried on so
    bool threeUnits = false;
};

// Reads the totals back from their cells, so it has to run after the loop of runningTotal. The
// first name is the total column again, and the targets start at the second. Each row is split by
// its own ratio: a total of 30 is 2 packs and 6 where Nesbat is 12, but 3 packs where it is 10.
void splitTotals(GridTable& rows, int total, const Items& names, const RunningRule& rule) {
    const Column perPack = Column::byField(rows, u"Nesbat"), perCarton = Column::byField(rows, u"NesbatB");
    if (rule.threeUnits) {
        const auto columns = fieldsOf<4>(rows, names);
        const ThreeUnits units{columns[1], columns[2], columns[3], perPack, perCarton, /*keepsCartons=*/true};
        return forRows(rows, [&](int row) { units.write(row, rows.cell(total, row)); });
    }
    const auto columns = fieldsOf<3>(rows, names);
    forRows(rows, [&](int row) {
        const Packs split = packsOf(amountOrZero(rows.cell(total, row)), perPack.amount(row));
        columns[1].set(row, QString::number(split.whole));
        columns[2].set(row, roundedText(split.rest));
    });
}

// Adds the formula's value of each row to a total that starts at zero and writes it into the
// target, so values of 5, -2 and 4 read 5, 3 and 7.
void runningTotal(ListCall& call, const RunningRule& rule) {
    TRamTable& rows = call.memory();
    // Only the first item is split at "-", so a minus in the formula does no harm:
    // "Total-Packs-Rest,[A]-[B]" gives three names and the formula [A]-[B].
    const Items items = commaItems(call.p1), names = itemsOf(items[0], u"-");
    const int target = shownOrFieldIndex(rows, names[0]);
    const RowFormula formula(rows, items[1]);
    Amount total;
    forRows(rows, [&](int row) {
        total += formula.EvalGridRowExpression(row);
        // Rounds the total that is carried and not just its text, so each row builds on the figure
        // shown above it. A fraction rounded away in one row does not come back in a later one.
        if (rule.rounds) total = roundedResult(total, false);
        rows.setCell(target, row, total.text());
    });
    // A target without further names gets the running total alone, and the ratio columns are not
    // looked up.
    if (!names.value(1).isEmpty()) splitTotals(rows, target, names, rule);
}

constexpr const char* assignments = "target, formula[, total column][;…]";
// The names stand in the order in which splitInTwo binds them. A change here needs the same change
// there.
constexpr const char* twoUnits = "quantity, packs, rest, pieces a pack";
constexpr const char* threeUnits = "quantity, cartons, packs, rest, pieces a pack, packs a carton";

}  // namespace

// A name may stand in several entries for different lists and behave differently in each: Mondeh1
// rounds in plain lists but not in the tabbed one. Entries that share a function differ only in
// the rule given to it, so a new default in MathRule or RunningRule reaches every entry that does
// not set that field.
extern const Commands listFormulaCommands = {
    {"Math", In::PlainLists, assignments, "Computes columns by formulas such as [FCount]*[Fi], and their totals",
     with(compute, {})},
    {"Math", In::TabbedList, assignments, "Computes columns of the memory table as whole numbers, and their totals",
     with(compute, {.rows = RowsOf::Memory, .formula = {.wholeNumbers = true}})},
    {"MathNotZero", In::PlainLists, assignments,
     "Computes columns by formulas, and their totals; a lone formula leaves filled cells of the memory table "
     "alone",
     with(compute, {.formula = {.keepsFilledCells = true}})},
    {"MathSmart", In::List, "target, formula, other formula",
     "Computes a column by a formula, and its total; in the memory table the other formula serves where the first "
     "gives 0",
     with(compute, {.formula = {.thirdIsFallback = true}})},
    {"MathInt", In::Lists, assignments, "Computes whole numbers in the memory table; totals add the rounded numbers",
     with(compute, {.rows = RowsOf::Memory, .formula = {.wholeNumbers = true, .totalsRounded = true}})},
    {"MathAmounts", In::PlainLists, assignments,
     "Computes amounts with the decimals of vouchers; a column with a sum carries what rounding leaves from row to row",
     with(compute, {.formula = {.asBooked = true, .totalsRounded = true}})},
    {"MathGrid", In::PlainLists, assignments,
     "Computes whole numbers in the rows on show, no cents: amounts are for MathAmounts",
     with(compute, {.rows = RowsOf::Grid, .formula = {.wholeNumbers = true, .byField = true}})},
    {"MathIntSql", In::PlainLists, "target, formula, yes-or-no column, extra column",
     "A whole number by the formula, plus the extra in the rows that say no", computeWithExtra},
    {"ScanMathRdata", In::PlainLists, "target, or below zero-above zero; formula; 1 for whole numbers",
     "Computes a column of the memory table, or two by the sign", computeBySign, Unpack{2, 3, true}},
    {"SumVariable", In::PlainLists, "target, source", "Every row gets the total of a column", totalIntoRows},

    {"Mondeh1", In::PlainLists, "target[-packs-rest], formula",
     "The running total of a formula, also in packs of Nesbat", with(runningTotal, {})},
    {"Mondeh1", In::TabbedList, "target[-packs-rest], formula", "The running total of a formula, unrounded",
     with(runningTotal, {.rounds = false})},
    {"Mondeh3V", In::PlainLists, "target[-cartons-packs-rest], formula",
     "The running total of a formula, also in cartons of NesbatB packs of Nesbat",
     with(runningTotal, {.threeUnits = true})},

    {"NesbatGrid", In::PlainLists, twoUnits, "Splits a quantity into packs and the rest",
     with(splitInTwo, RowsOf::EitherInUse)},
    {"NesbatGrid", In::TabbedList, twoUnits, "Splits a quantity of the rows on show into packs and the rest",
     with(splitInTwo, RowsOf::Grid)},
    {"NesbatGrid3VRdata", In::List, threeUnits, "Splits a quantity into three units", splitInThree},
    {"NesbatGrid3VFunc", In::List, "quantity;cartons, packs, rest;pieces a pack, packs a carton, all in the first",
     "Splits a quantity into three units", splitInThree},
    {"NesbatGridR3V", In::PlainLists, threeUnits, "Splits a quantity into three units", splitInThree},
};
