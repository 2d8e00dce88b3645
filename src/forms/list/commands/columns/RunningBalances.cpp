// Balances and totals that run from row to row, and the totals below the columns. Sums stay exact however they are
// written.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/Sides.h"
#include "forms/list/ListRows.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

// Carries debits and credits down the rows and writes after each row what has come together so
// far. The script's names become a set of debit, credit, balance and side columns, which
// writeRunningBalance fills from the first row to the last. One command first cuts the memory
// table down to the filter's period and puts a row with the earlier sums on top, so that the
// balance starts from them. Commands that work on the grid also put the last balance into the
// footer. The two separate totals of runTotals are added up in its own loop and need no side.
struct BalanceRule {
    bool onShow = false;             // works on the grid; false: on the memory table
    bool signedWithoutSide = false;  // the balance has a sign if no side column is named; false: it never has one
    bool lastItemsOptional = false;
    SideDecimals decimals = SideDecimals::General;
};

Items columnNames(const QString& text, const BalanceRule& rule) {
    QStringList names = commaItems(text).all();
    // Three empty names at the end let the script stop after the first column: the items 1 to 3
    // can then still be read, as columns without a name.
    if (rule.lastItemsOptional) names += QStringList(3);
    return Items(names);
}

// The order of the names is fixed: debit, credit, balance, side. Further names do not belong to
// the balance and are read by haveBalance.
RunningBalance balanceColumns(GridTable& rows, const Items& names) {
    const auto column = [&](int item) { return Column::byName(rows, names[item]); };
    return {column(0), column(1), column(2), column(3)};
}

// The footer shows the last running balance: the debt, or the stock. It stays while a search hides rows.
void showEnd(GridTable& grid, const Column& column) {
    if (!column.exists()) return;
    TZyColumn& shown = grid.column(column.index());
    // Only a column without a footer, or one that got its footer here before, may take the
    // balance. A footer of another kind, such as a sum, stays.
    if (shown.FooterKind != fkNone && shown.FooterKind != fkResult) return;
    // The kind is fkEnd only for the length of the calculation. Left as fkResult, the footer is
    // known again by the test above when the balance is next written.
    shown.FooterKind = fkEnd;
    grid.CalculateFooter(shown);
    shown.FooterKind = fkResult;
}

// Pens and cups have no stock together. Columns behind the fourth one are those of which the filter must have asked for
// one, if the rows are to have a balance.
bool haveBalance(const Items& names, const FilterAnswer& filter) {
    const QStringList asked = names.all().mid(4);
    const auto isAsked = [&](const FilterWords& each) { return asked.contains(each.fieldName, Qt::CaseInsensitive); };
    // Without filter columns the balance is always written. The empty names that columnNames may
    // add join to an empty text and so do not count as filter columns.
    return asked.join(QString()).isEmpty() || std::ranges::any_of(filter.words, isAsked);
}

// The order matters: the columns are settled first, then the balance is written, and only then can
// the footer take its last value.
void runBalance(ListCall& call, const BalanceRule& rule) {
    GridTable& rows = rule.onShow ? call.grid() : call.memory();
    const Items names = columnNames(call.p1, rule);
    RunningBalance columns = balanceColumns(rows, names);
    columns.decimals = rule.decimals;
    const bool turned = rule.onShow && names[3] == u"-";
    // With the columns exchanged, credit less debit comes out: a debit of 30 and a credit of 100
    // give 70.
    if (turned) std::swap(columns.debit, columns.credit);
    // Both cases end without a side column, so the sign has to tell the side. This also replaces
    // the decimals that the rule asked for.
    if (turned || (rule.signedWithoutSide && names[3].isEmpty())) {
        columns.side.reset();
        columns.decimals = SideDecimals::All;  // quantities of goods keep all decimals
    }
    if (haveBalance(names, call.form.filter)) {
        const BulkWrite writing(rows);
        writeRunningBalance(columns, dataRowCount(rows));
    }
    // The memory table has no footer to fill, so its commands are done here.
    if (!rule.onShow) return;
    showEnd(rows, columns.balance);
    if (columns.side) showEnd(rows, *columns.side);
}

// The date that a condition compares SanadDate with.
QString periodEnd(const QString& condition, const QString& comparison, const QString& otherwise) {
    // Between comparison and date the pattern allows an N and takes any one character, which is
    // the quote. From "[SanadDate] >= N'1402/01/01'" it captures the ten characters 1402/01/01.
    // Only the first such comparison in the condition is used.
    const QRegularExpression date(QStringLiteral(R"(SanadDate\]?\s*%1\s*N?.(.{0,10}))").arg(comparison),
                                  QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch found = date.match(condition);
    return found.hasMatch() ? found.captured(1) : otherwise;
}

// A list whose rows all lie outside the period keeps its last one, without amounts.
void foldAndRunBalance(ListCall& call) {
    static constexpr Phrase soFar{u"تا این تاریخ ", u"Up to this date ", u"حتى هذا التاريخ "};
    TRamTable& rows = call.memory();
    const RunningBalance columns = balanceColumns(rows, commaItems(call.p1));
    const Column date = Column::byField(rows, u"SanadDate"), note = Column::byField(rows, u"DocNote");
    const QString& page = call.form.filter.PageSqlCommand;
    // Dates are compared as texts, which works because year, month and day stand in this order
    // with leading zeros. A missing start is the empty text, before which no date lies, and a
    // missing end is a text behind every real date.
    const QString start = periodEnd(page, ">=", {}), end = periodEnd(page, "<=", "9999/99/99");
    // Taken before keepRows removes rows, as the callback compares it with the old row numbers.
    const int last = rows.rowCount() - 1;
    Amount debit, credit;
    bool anyStays = false;
    // Relies on the rows coming from top to bottom: whether the last one must be kept is known
    // only after all the others. Rows before the period are summed and dropped, those after it are
    // dropped without being counted.
    keepRows(rows, [&](int row) {
        const QString day = date.text(row);
        if (day >= start && day <= end) return anyStays = true;
        if (day < start) {
            debit += columns.debit.amount(row);
            credit += columns.credit.amount(row);
        }
        return row == last && !anyStays;
    });
    // The row that was kept is now row 1. If it lies before the period its amounts are already in
    // the sums, so they must go, or the balance would count them twice.
    if (!anyStays)
        for (const Column& column : {columns.debit, columns.credit, date, note, Column::byField(rows, u"SanadNum")})
            column.set(1, {});
    // Without a start nothing was folded, so no first row is needed. Otherwise it must be in place
    // before the balance is written, since that starts from its amounts: 500 and 200 brought
    // forward begin it with 300 on the debit side.
    if (!start.isEmpty()) {
        rows.AppRow(1, call.grid());
        rows.setShown(note.index(), 1, soFar);
        date.set(1, start);
        columns.debit.set(1, debit.text());
        columns.credit.set(1, credit.text());
    }
    writeRunningBalance(columns, dataRowCount(rows));
}

// Does nothing in a list that has neither of the two total columns.
void runTotals(ListCall& call, const BalanceRule& rule) {
    TRamTable& rows = call.memory();
    const Column debitTotal = Column::byField(rows, u"SumRestBed"), creditTotal = Column::byField(rows, u"SumRestBes");
    if (!debitTotal.exists() && !creditTotal.exists()) return;
    const Items names = columnNames(call.p1, rule);
    const Column debit = Column::byField(rows, names[0]), credit = Column::byField(rows, names[1]);
    Amount debits, credits;
    for (const int row : rows.dataRows()) {
        // The amount is added first and the new total written, so a row includes itself: 10 and 5
        // read 10 and 15. Decimals are cut in the text only, the carried total stays whole. A cell
        // that is no number ends the command with an error for its row.
        debitTotal.set(row, amountText(debits += amountOrError(debit.text(row), row), rule.decimals));
        creditTotal.set(row, amountText(credits += amountOrError(credit.text(row), row), rule.decimals));
    }
}

void totalColumns(Call& call) {
    call.grid().CalCulateFooter();
}

constexpr const char* fourColumns = "debit column, credit column, balance column, side column";
constexpr const char* fourOnShow = "debit column, credit column, balance column, side column or -[, filter columns]";
constexpr const char* runsOnShow =
    "Writes the running balance into the rows on show; with \"-\" credit less debit, with its sign; with filter columns "
    "only where the filter asks for one of them";

}  // namespace

// In List a missing side column gives the balance on show a sign, in List2 it does not. The
// entries for the tabbed list keep all decimals and let the script leave out the last names.
extern const Commands listRunningBalanceCommands = {
    {"RestTash", In::PlainLists, fourColumns, "Writes the running balance and its side", with(runBalance, {})},
    {"RestTash", In::TabbedList, fourColumns, "Writes the running balance, not rounded, and its side",
     with(runBalance, {.lastItemsOptional = true, .decimals = SideDecimals::All})},
    {"RestTashSGrid", In::List, fourOnShow, runsOnShow, with(runBalance, {.onShow = true, .signedWithoutSide = true})},
    {"RestTashSGrid", In::List2, fourOnShow, runsOnShow, with(runBalance, {.onShow = true})},
    {"RestTashSGrid", In::TabbedList, fourOnShow, runsOnShow,
     with(runBalance, {.onShow = true, .lastItemsOptional = true, .decimals = SideDecimals::All})},
    {"RestTashRData", In::List, fourColumns,
     "Folds the rows before the filter's period into a first row, drops those after it, and writes the running balance",
     foldAndRunBalance},
    {"SumRest", In::PlainLists, "column, column", "Writes their running totals into SumRestBed and SumRestBes",
     with(runTotals, {})},
    {"SumRest", In::TabbedList, "column, column",
     "Writes their running totals, not rounded, into SumRestBed and SumRestBes",
     with(runTotals, {.lastItemsOptional = true, .decimals = SideDecimals::All})},
    {"RefreshBottom", In::Lists, "", "Computes the totals below the columns again", totalColumns},
    {"RefreshBottomGrid", In::TabbedList, "", "Computes the totals below the columns again", totalColumns},
};
