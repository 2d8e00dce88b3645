// Balances in all rows: last year's, and a matrix whose first row and first column hold accounts as "code/name".
#include "actions/Command.h"
#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/OwnQueries.h"
#include "catalog/codes/AccountNow.h"
#include "forms/entry/EntryCall.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// "1101/Cash" gives "1101"; a text without a slash is taken whole, so a bare code typed into a
// head works too.
QString codeAt(const GridTable& grid, int col, int row) {
    return grid.cell(grid.RealToColumn(col), row).section(u'/', 0, 0).trimmed();
}

// Names the heads in the chosen range, then fills each cell with the balance of the lines that
// match the accounts of both its heads.
void fillMatrix(EntryCall& call) {
    static constexpr Phrase unknown{u"نا مشخص", u"unknown", u"غير معروف"};
    GridTable& grid = call.grid();
    const QString mode = call.p1.trimmed();
    // Another mode does nothing, instead of passing for the single cell.
    if (!QStringList{"", "0", "1", "2"}.contains(mode)) return;
    // Mode 0 runs over the rows of the current column, 1 over the columns of the current row, 2
    // over both; an empty mode leaves just the current cell. Ranges start at 2, because row 1 and
    // column 1 hold the accounts.
    const bool allRows = mode == u"0" || mode == u"2", allCols = mode == u"1" || mode == u"2";
    const int firstRow = allRows ? 2 : call.row(), lastRow = allRows ? grid.rowCount() - 1 : firstRow;
    const int firstCol = allCols ? 2 : grid.currentCol(), lastCol = allCols ? grid.VisibleColumn() - 1 : firstCol;
    // With the cursor in a head that the mode uses as a fixed row or column there is no cell to
    // fill, and going on would overwrite accounts with amounts.
    if (firstRow == 1 || firstCol == 1) return;

    // The accounts are loaded once for all heads instead of being asked for one by one.
    RecordsByKey accounts("Select SubjectCode,SubjectName From Subject", u"SubjectCode");
    const auto nameHead = [&](int col, int row) {
        const QString code = codeAt(grid, col, row),
                      name = accounts.first(code) ? accounts.text(code, u"SubjectName") : unknown.text();
        // The code stays in front of the slash, so codeAt still reads it below and in a later run.
        // A blank code clears the head instead of naming it unknown.
        grid.setCell(grid.RealToColumn(col), row, code.isEmpty() ? code : code + u'/' + name.trimmed());
    };
    for (int col = firstCol; col <= lastCol; ++col) nameHead(col, 1);
    for (int row = firstRow; row <= lastRow; ++row) {
        nameHead(1, row);
        for (int col = firstCol; col <= lastCol; ++col) {
            QString lines = sql("SanadYear=%n", session().ActiveYear);
            // A blank head adds no condition, so its cell takes the other account's lines alone,
            // and with both blank the whole year's. Each cell makes its own call of
            // balanceOfLines: 20 rows by 10 columns make 200.
            for (const auto& [field, code] :
                 {std::pair{call.p2, codeAt(grid, col, 1)}, {call.p3, codeAt(grid, 1, row)}})
                if (!code.isEmpty()) lines += " And " + linesOfAccount(field, code);
            // The sign is turned because the matrix shows credits less debits.
            grid.setCell(grid.RealToColumn(col), row, (-balanceOfLines("Documents", lines)).text());
        }
    }
}

// The two variables have to be set before ShowObject runs, so that the opened definition can read
// them. In the head row or column nothing is opened.
void openMatrixCell(EntryCall& call) {
    const int col = call.grid().currentCol();
    if (col == 1 || call.row() == 1) return;
    call.setValue("Variable.SubjectCode", codeAt(call.grid(), col, 1));
    call.setValue("Variable.SubjectFreeCode", codeAt(call.grid(), 1, call.row()));
    call.run("ShowObject", call.p1);
}

// Sums the previous year's books once and then looks up the rows' accounts in the result, instead
// of asking the server row by row.
void lastYearsBalances(EntryCall& call) {
    static constexpr Phrase noYear{u"سال مالی قبل پیدا نشد", u"The previous fiscal year was not found",
                                   u"لم يعثر على السنة المالية السابقة"};
    GridTable& grid = call.grid();
    const auto lastYear = lastYearsBooks();
    if (!lastYear) return ShowInfoBox(noYear);
    const Items sides = itemsOf(call.p3, u"-");
    const Column account = Column::byName(grid, call.p1), detail = Column::byName(grid, call.p2);
    const Column debit = Column::byField(grid, sides[0]), credit = Column::byField(grid, sides[1]);
    const bool byDetail = !call.p2.trimmed().isEmpty();

    // The same list serves the grouping and the lookup, and its order has to match that of
    // joinedKey below: account first, then detail.
    const QString key = byDetail ? "SubjectCode,SubjectFreeCode" : "SubjectCode";
    // The inner query groups by the code that last year's books used, and accountNow is applied to
    // that code only outside. Several groups can therefore end up under one present code.
    RecordsByKey sums(
        sql("Select %c As SubjectCode%c,B1,B2 From (Select %c,Sum(Bedehkar) As B1,Sum(Bestankar) As B2 "
            "From %i.dbo.Documents Group By %c) s",
            accountNow("s.SubjectCode"), QString(byDetail ? ",SubjectFreeCode" : ""), key, lastYear->catalog(), key),
        key);
    for (const int row : grid.dataRows()) {
        if (account.text(row).isEmpty()) continue;
        Amount balance;
        // Adds up all records of the key, not just the first, as more than one old account may
        // have come to the same code.
        sums.forEach(
            byDetail ? joinedKey({account.text(row), detail.text(row)}) : account.text(row),
            [&](const TZyQuery& sum) { balance += amountOrZero(sum.text(u"B1")) - amountOrZero(sum.text(u"B2")); });
        // One side is filled and the other emptied. Sums of 300 and 500 give -200: debit is
        // emptied and credit takes 200. A balance of zero, also that of an account without
        // records, goes to the credit side.
        debit.set(row, balance > Amount() ? roundedText(balance) : QString());
        credit.set(row, balance > Amount() ? QString() : roundedText(-balance));
    }
}

constexpr auto lastYearParameters = "account column; [detail column]; debit field-credit field";
constexpr auto takesLastYear = "Each row takes its balance at the end of the previous fiscal year";

}  // namespace

// CreateParent does its work only while RDataBreak is set; otherwise it leaves the rows alone.
extern const Commands entryBalanceRowCommands = {
    {"MatrixExe", In::PlainEntries,
     "nothing: the cell, 0: its column, 1: its row, 2: all; field for the columns' accounts; field for the rows'",
     "Cells take credits less debits of their two accounts", fillMatrix},
    {"MatrixExeRiz", In::PlainEntries, "definition",
     "Opens a definition with the cell's accounts in Variable.SubjectCode and SubjectFreeCode", openMatrixCell},
    {"MondehOldYear", In::PlainEntries, lastYearParameters, takesLastYear, lastYearsBalances},
    {"MondehOldYearNew", In::PlainEntries, lastYearParameters, takesLastYear, lastYearsBalances},
    {"CreateParent", In::PlainEntries, "tree-target; tree-target; tree-target",
     "After FillRGrid each row gets the code and name of its parent in the tree",
     [](EntryCall& call) {
         if (call.state.RDataBreak) parentsIntoRows(call);
     },
     threePacked},
};
