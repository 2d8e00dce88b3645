// Completes loaded rows: with running balances, and colours where attention is needed.
#include "actions/Command.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/DocumentKinds.h"
#include "forms/entry/EntryProfile.h"
#include "forms/entry/engines/EntryRows.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr TColor bouncedColor = 0x9B9BE1, greaterColor = 0xCDCDE1;

// The result is filled by position: debit, credit, balance, side. A script that swaps the first
// two names turns the sign of the balance.
RunningBalance balanceColumns(const Call& call) {
    const Items names = commaItems(call.p1);
    const auto column = [&](int item) { return Column::byName(call.grid(), names[item]); };
    return {column(0), column(1), column(2), column(3), SideDecimals::All};
}

// The BulkWrite object lives until the function returns, so it spans the whole writing and must be
// created before it.
void runBalance(Call& call) {
    const RunningBalance columns = balanceColumns(call);
    const BulkWrite writing(call.grid());
    writeRunningBalance(columns, lastRowToCompute(call.grid()));
}

// A row whose BedF45 is 0 begins a group; the group's last row shows its balance, with its sign.
void balanceGroups(Call& call) {
    GridTable& grid = call.grid();
    const RunningBalance columns = balanceColumns(call);
    const Column group = Column::byName(grid, u"BedF45");
    const auto begins = [&](int row) { return CleanTextToInt64(group.text(row)) == 0; };
    const auto blank = [&](int row) { columns.balance.set(row, {}), columns.side->set(row, {}); };
    // The script gets the BedF45 of the row the cursor is in, whatever the loop below writes.
    call.result = group.text(grid.currentRow());
    Amount balance;
    // Suppose a group has debit 100, then credit 30, then credit 20. Row 1 begins it and stays
    // blank, row 2 gets 70, and row 3 gets 50 and blanks row 2. The next group's first row doesn't
    // blank row 3, so 50 remains. A group of one row shows no balance.
    for (const int row : grid.dataRows()) {
        if (begins(row)) balance = {};
        balance += columns.debit.amount(row) - columns.credit.amount(row);
        begins(row) ? blank(row) : columns.balance.set(row, balance.text());
        // The row above is blanked just within a group, as it is then no longer the last. The test
        // for row 1 keeps the title row out of this.
        if (row > 1 && !begins(row) && !begins(row - 1)) blank(row - 1);
    }
}

// The test comes last in the condition, so a costly lookup runs just for received cheques of the
// wanted kind.
template <class Test>
void markCheques(GridTable& grid, int kind, Test isBounced) {
    const Column aType = Column::byName(grid, u"Atype"), sType = Column::byName(grid, u"Stype");
    const Column mark = Column::byName(grid, u"Rangi");
    for (const int row : grid.dataRows()) {
        if (aType.text(row).toInt() != kind || sType.text(row).toInt() != receivedChequeGroup || !isBounced(row))
            continue;
        mark.set(row, QStringLiteral("1"));
        grid.setRowColor(row, bouncedColor);
    }
}

void markBouncedSince(Call& call) {
    // Fetches all lines of the cheque numbers that have bounced at some time, in one query instead
    // of one per row. The sorting matters, since the last line of a cheque decides.
    RecordsByKey lines(sql("Select F8,F10,AType,SType From Documents Where F8 In "
                           "(Select F8 From Documents Where AType=%n And SType=%n) Order By SanadDate,DocCode",
                           bouncedChequeKind, receivedChequeGroup),
                       u"F8");
    const Column number = Column::byName(call.grid(), u"F8"), due = Column::byName(call.grid(), u"F10");
    markCheques(call.grid(), receiptKind, [&](int row) {
        bool lastBounced = false;
        lines.forEach(number.text(row), [&](const TZyQuery& line) {
            // Cheques can share a number, so the due date must agree too. Each agreeing line
            // overwrites the answer: a bounce followed by another movement ends as false, and a
            // cheque without lines here stays false.
            if (line.text(u"F10").trimmed() == due.text(row))
                lastBounced =
                    line.integer(u"AType") == bouncedChequeKind && line.integer(u"SType") == receivedChequeGroup;
        });
        return lastBounced;
    });
}

// Compares as text, character by character. That suits dates written with the year first and
// padded with zeros, while "9" would come after "10". Equal texts aren't coloured; a filled first
// text beside an empty second one is.
void markGreaterTexts(Call& call) {
    GridTable& grid = call.grid();
    const Column first = Column::byName(grid, call.p1), second = Column::byName(grid, call.p2);
    for (const int row : grid.dataRows())
        if (first.text(row) > second.text(row)) grid.setRowColor(row, greaterColor);
}

// The order is the one in which balanceColumns reads the names.
constexpr const char* fourColumns = "debit column, credit column, balance column, side column";

}  // namespace

extern const Commands entryLoadedRowCommands = {
    {"RestTashSGrid", In::Entries, fourColumns, "Writes the running balance and its side", runBalance},
    {"RestTashSGridOrder", In::Entry, fourColumns,
     "Writes the balance of each group into its last row; a row without BedF45 begins a group", balanceGroups},
    {"Rangi", In::PlainEntries, "", "Colours the lines of bounced cheques and writes 1 into their column Rangi",
     [](Call& call) { markCheques(call.grid(), bouncedChequeKind, [](int) { return true; }); }},
    {"RangiChekB", In::PlainEntries, "",
     "Colours the received cheques whose last voucher line is a bounce and writes 1 into their column Rangi",
     markBouncedSince},
    {"RangiShart", In::Entry, "column, column, (unused)",
     "Colours the rows whose first text, such as a date, comes after the second", markGreaterTexts, threePacked},
};
