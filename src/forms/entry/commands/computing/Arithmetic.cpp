// Columns that are computed from the other cells of their row; loans and tax of a payroll sheet; totals by kind.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/payroll/IncomeTax.h"
#include "actions/engines/payroll/Loans.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/FormulaColumns.h"
#include "catalog/PaperFields.h"
#include "forms/entry/EntryCall.h"
#include "forms/entry/engines/EntryRows.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Computes grid cells from other cells, for scripts of entry windows. The general commands split
// their parameters into target columns and formulas or conditions and write the outcome back row
// by row, most often up to lastRowToCompute. Loans and income tax are handed to the payroll
// engines, with a rule struct that tells the variants of a command apart. Some commands also leave
// a value in call.result, and there the order of reading and writing decides which value the
// script sees. The totals by kind go into a temporary table and not into the grid.
void computeWhole(Call& call) {
    computeColumns(call.grid(), lastRowToCompute(call.grid()), call.p1, {.wholeNumbers = true, .byField = true});
}

// Takes the same parameters as computeWhole, but rounds as vouchers do and keeps their decimals.
void computeBooked(Call& call) {
    computeColumns(call.grid(), lastRowToCompute(call.grid()), call.p1, {.asBooked = true, .byField = true});
}

// A third item can mean two things. In a lone formula it names the field whose value is the
// result; among several formulas joined by ";" it stays the total field that computeColumns knows.
void computeAndAnswer(EntryCall& call) {
    const Items items = commaItems(call.p1);
    const bool answers = !call.p1.contains(u';') && items.size() == 3;
    // The third item is cut off before computing, or computeColumns would take it for a total
    // field. "Sum,A*B,Total" is computed as "Sum,A*B", and Total is read afterwards, so it shows
    // the new values.
    if (answers) call.p1 = items[0] + u',' + items[1];
    computeWhole(call);
    if (answers) call.result = call.field(items[2].trimmed());
}

// Takes target, tested column, number and text, separated by ";". The cells are compared as
// amounts and not as texts, and rows that don't match keep what the target holds.
void setWhereEqual(Call& call) {
    const Items items = itemsOf(call.p1, u";");
    const Column target = Column::byName(call.grid(), items[0]), tested = Column::byName(call.grid(), items[1]);
    const Amount wanted = amountOrZero(items[2]);
    for (int row = lastRowToCompute(call.grid()); row >= 1; --row)
        if (tested.amount(row) == wanted) target.set(row, items[3]);
}

// Turns the sign of the difference: 120 units out and 100 in give 20, or -20 with sells.
struct GainRule {
    bool sells = false;
};

void gainInOneCurrency(EntryCall& call, const GainRule& rule) {
    const auto column = [&](QStringView name) { return Column::byName(call.grid(), name); };
    const int row = call.row();
    // Works on the current row alone. Units of different currencies can't be subtracted, so in
    // that case both gain cells stay as they are. The result is set either way.
    if (column(dealRow::currencyOut).text(row) == column(dealRow::currencyIn).text(row)) {
        const Amount difference = column(dealRow::unitsOut).amount(row) - column(dealRow::unitsIn).amount(row);
        const QString gain = FormatRoundFactor(WithDecimals, (rule.sells ? -difference : difference).toDouble());
        column(u"BedF33").set(row, gain);
        column(u"BedF35").set(row, gain);
    }
    call.result = call.value(call.p3);
}

void joinWords(Call& call) {
    QString text;
    for (const QString& name : itemsOf(call.p2, u"-")) text += u' ' + call.value(name);
    // The result is read before the target is written. Where both parameters name the same place,
    // the script gets the former text and not the joined one. The joined text begins with a blank,
    // since a blank is put before each value.
    call.result = call.value(call.p3);
    call.setValue(call.p1, text);
}

// Cuts the month out by position, so the dates need a four-digit year and two-digit months:
// "1402/07/15" gives "07". A row without a date gets an empty month.
void monthsOfDates(Call& call) {
    const Column date = Column::byName(call.grid(), call.p1), month = Column::byName(call.grid(), call.p2);
    for (int row = lastRowToCompute(call.grid()); row >= 1; --row) month.set(row, date.text(row).mid(5, 2));
}

// Exactly half a step goes towards zero.
void computeRoundAmounts(Call& call) {
    // Values of p3 other than 1 and 2 fall to 1000 here, but the next line lets just 1, 2 and 3
    // through.
    const qint64 zeros = CleanTextToInt64(call.p3), step = zeros == 1 ? 10 : zeros == 2 ? 100 : 1000;
    if (zeros < 1 || zeros > 3) return;
    const Items targets = itemsOf(call.p1, u","), formulas = itemsOf(call.p2, u",");
    const int last = lastRowToCompute(call.grid());
    // Targets and formulas belong together by position. A target is written in all rows before the
    // next formula is evaluated.
    for (qsizetype at = 0; at < targets.size(); ++at) {
        const RowFormula formula(call.grid(), formulas[at]);
        for (int row = 1; row <= last; ++row) {
            // Decimals are cut off before the rounding, so 150.9 is treated as 150.
            const qint64 value = formula.EvalGridRowExpression(row).truncated().text().toLongLong();
            // Rounds the absolute value and puts the sign back afterwards, so both signs behave
            // alike. With step 100, 150 gives (150 + 49) / 100 = 1 and so 100, while 151 gives 200
            // and -151 gives -200.
            const qint64 rounded = (std::abs(value) + step / 2 - 1) / step * step;
            call.grid().SetByField(targets[at], row, QString::number(value < 0 ? -rounded : rounded));
        }
    }
}

// The loans are written at once, so it takes the right that saving the sheet does.
void deductLoans(EntryCall& call, const LoanRule& rule) {
    // The right depends on whether a stored sheet is being edited or a new one entered. Without it
    // nothing is deducted.
    if (!mayChange(call, call.state.ResidMode == FmEditMode ? Right::Edit : Right::Insert)) return;
    takeInstalments(call.grid(), lastRowToCompute(call.grid()), call.p1, rule);
}

// Another tax than the stored one is a change like one that was typed.
void deductTax(Call& call, const TaxRule& rule) {
    GridTable& grid = call.grid();
    const Column tax = Column::byName(grid, itemsOf(call.p1, u",")[1]);
    // Reads the tax column as amounts, once before and once after computing, so another way of
    // writing the same amount is no change.
    const auto taxes = [&] {
        std::vector<Amount> amounts;
        for (const int row : grid.dataRows()) amounts.push_back(tax.amount(row));
        return amounts;
    };
    const std::vector<Amount> before = taxes();
    computeIncomeTax(grid, lastRowToCompute(grid), ResolveFormTokensInSql(call.form, call.p1), rule);
    // The flag is only raised here. If the taxes are the same it keeps its state, so earlier
    // changes are not forgotten.
    if (taxes() != before) grid.Modify = true;
}

void totalByKinds(EntryCall& call) {
    static constexpr Phrase unequal{u"تعداد اجزاء پارامتر اول و پارامتر دوم با هم برابر نمیباشد",
                                    u"The first two parameters have different numbers of items",
                                    u"عدد عناصر المعاملين غير متساو"};
    GridTable& grid = call.grid();
    TZyQuery books = call.books();
    // An earlier run on the same connection may have left its table behind, and creating it again
    // would fail. The table belongs to the connection, so a report must read it there.
    books.RunSQL("If Object_Id('tempdb..#AghlamTempTable') Is Not Null Drop Table #AghlamTempTable");
    books.RunSQL("Create Table #AghlamTempTable(AghlamName nvarchar(250),bed varchar(100),bes varchar(100))");
    const Items kinds = itemsOf(call.p1, u","), names = itemsOf(call.p2, u","), sorts = itemsOf(call.p3, u",");
    // At this point the table exists and is empty, so after a refusal no totals of an earlier run
    // remain.
    if (kinds.size() != names.size()) return ShowInfoBox(unequal);
    const auto column = [&](QStringView field) { return Column::byField(grid, field); };
    const Column kind = column(u"AType"), sort = column(u"SType"), debit = column(u"Bedehkar"),
                 credit = column(u"Bestankar");
    // One line for each position in the lists: a row counts when its AType and its SType both
    // match the items there.
    for (qsizetype at = 0; at < kinds.size(); ++at) {
        Amount total;
        for (const int row : grid.dataRows())
            if (kind.text(row) == kinds[at] && sort.text(row) == sorts[at])
                total += debit.amount(row) - credit.amount(row);
        // The balance goes to one side and the other gets 0. Debits of 300 and credits of 500 make
        // -200, stored as bed 0 and bes 200.
        books.RunSQL(sql("Insert Into #AghlamTempTable Values (%u,%s,%s)", names[at], std::max(total, Amount()).text(),
                         std::max(-total, Amount()).text()));
    }
}

constexpr auto formulas = "target,formula[,total field], several joined by \";\"";
constexpr auto computes = "Computes whole numbers in every row; the total goes into every row";
constexpr auto loanNames = "year,month,[field of Vam:]person,sum";

}  // namespace

// ScanVam and ScanTax stand here twice, for plain and for tabbed entries, with the same function
// but another rule. A change to one of these functions therefore affects both kinds of window.
extern const Commands entryArithmeticCommands = {
    {"MathGrid", In::Entries, formulas, computes, computeWhole},
    {"MathGridInt", In::Entries, formulas, computes, computeWhole},
    {"MathAmounts", In::Entries, formulas, "Computes amounts in every row, with the decimals of vouchers",
     computeBooked},
    {"MathGridFix", In::Entry, formulas,
     "Computes whole numbers in every row; the third item of a lone formula names the result", computeAndAnswer},
    {"MathGridIf", In::Entries, "target;column;number;text", "Rows that hold the number take the text", setWhereEqual},
    {"MathIfEqual", In::Entry, "; ; value that is the result",
     "Where BedF2 and BedF18 are one currency, BedF33 and BedF35 take BedF12 less BedF20", with(gainInOneCurrency, {})},
    {"MathIfEqualFrosh", In::Entry, "; ; value that is the result",
     "Where BedF2 and BedF18 are one currency, BedF33 and BedF35 take BedF20 less BedF12",
     with(gainInOneCurrency, {.sells = true})},
    {"MathChar", In::Entry, "target; value[-value…]; value that is the result", "Joins the values with blanks",
     joinWords},
    {"RefreshMonth", In::PlainEntries, "date column; month column", "Every row takes the month of its date",
     monthsOfDates, twoPacked},
    {"ScanMathFactorKhas", In::PlainEntries, "field[,field…]; formula[,formula…]; 1, 2 or 3",
     "Computes amounts that end in so many zeros", computeRoundAmounts},
    {"ScanVam", In::PlainEntries, loanNames, "Takes the month's loan instalments",
     with(deductLoans, {.record = LoanRecord::WithInstalment})},
    {"ScanVam", In::TabbedEntry, loanNames, "Takes the month's loan instalments and adds them to the row's sum",
     with(deductLoans, {.addsToCell = true, .waitsForStart = false})},
    {"ScanTax", In::PlainEntries, "income,tax[,table]", "Income tax over all brackets up to the income's",
     with(deductTax, {})},
    {"ScanTax", In::TabbedEntry, "income,tax[,table]", "Income tax of the income's own bracket",
     with(deductTax, {.ownBracketOnly = true})},
    {"TajmieAghlam", In::PlainEntries, "AType[,AType…]; name[,name…]; SType[,SType…]",
     "The balance of each kind's rows goes into #AghlamTempTable, for a report", totalByKinds},
};
