// Commands of lists and entry grids whose rows are accounts: list those that take postings, split their balances, open
// the folder of their papers.
#include "actions/Command.h"
#include "actions/engines/rows/LastRow.h"
#include "actions/engines/rows/RowRuns.h"
#include "catalog/OwnQueries.h"
#include "dialogs/FileChooser.h"
#include "session/Texts.h"
#include "session/UserPath.h"

namespace {

// Row 0 holds no data, so a grid without entries still has two rows, the second of them untouched.
bool hasNoRows(const GridTable& grid) {
    return grid.rowCount() == 2 && isUntouched(grid, 1);
}

void appendLeafAccounts(Call& call) {
    GridTable& grid = call.grid();
    // The inner condition on Null matters: with a single Null in its list, SQL's Not In is true
    // for no account, and nothing would be added.
    TZyQuery account = companyRecords(
        QStringLiteral("Select SubjectCode, SubjectName From Subject Where SubjectCode Not In "
                       "(Select ParentCode From Subject Where ParentCode Is Not Null) Order By SubjectCode"));
    const Column code = Column::byField(grid, u"SubjectCode"), name = Column::byField(grid, u"SubjectName");
    // Taken before rows are added, so that the new ones are all asked for behind the rows that
    // were there.
    const int end = grid.rowCount();
    NewRows added(grid, grid);
    for (bool firstIsFree = hasNoRows(grid); !account.atEnd(); account.next()) {
        // Only the first account can use the untouched row 1; the exchange clears the flag, and
        // the others get new rows.
        const int row = std::exchange(firstIsFree, false) ? 1 : added.before(end);
        code.set(row, account.text(0));
        name.set(row, account.text(1));
    }
    added.place();
}

// A balance of -1500.4 gives debit 1500 and credit 0; a balance of 200.5 gives debit 0 and credit
// 200.5, as only the debit side is rounded.
void splitBalances(Call& call) {
    GridTable& grid = call.grid();
    const Items names = commaItems(call.p1);
    const auto column = [&](int item) { return Column::byField(grid, names[item]); };
    const Column balance = column(0), debit = column(1), credit = column(2);
    if (hasNoRows(grid)) return;
    for (int row = lastRowInUse(grid); row >= 1; --row) {
        // Text and amount are both read before anything is written, so the balance column may
        // itself be named as the debit or credit column.
        const QString text = balance.text(row), zero = QStringLiteral("0");
        const Amount owed = -balance.amount(row);
        debit.set(row, owed > Amount() ? owed.rounded(0).text() : zero);
        credit.set(row, owed > Amount() ? zero : text);
    }
}

void showAttachedFolder(Call& call) {
    static constexpr Phrase title{u"تصاویر مرتبط", u"Related pictures", u"الصور المرتبطة"};
    // The path comes from the current row alone; when its cell is empty, no window opens.
    const QString folder = Column::byField(call.grid(), u"attachLink").text(call.grid().currentRow());
    if (!folder.isEmpty()) chooseExistingFile(title, userPath(folder), {});
}

}  // namespace

extern const Commands commonAccountRowCommands = {
    {"FillSubject", In::PlainLists, "", "Adds a row for every account that has none below it", appendLeafAccounts},
    {"SubjectMondehN", In::PlainLists | In::PlainEntries, "balance column, debit column, credit column",
     "A balance below 0 goes to debit, as a whole number; any other to credit", splitBalances},
    {"ShowAttachment", In::List, "", "Shows the files of the folder in the current row's attachLink",
     showAttachedFolder},
};
