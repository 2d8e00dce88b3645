// Saving and posting ten times the rows of a data-entry grid.
#include "actions/engines/rows/BulkWrite.h"
#include "forms/entry/EntryWindow.h"
#include "support/Marks.h"
#include "support/OpenCompany.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Theme.h"

namespace {

// Fills the entry grid with one debit per row, runs a saving command on it and checks in the books
// that the rows arrived. growthOf does this for two counts, each in its own company, and returns
// the ratio of the times, which the marks hold against 15.
constexpr int openingBalances = 5171;

double secondsOfSave(const Step& save, int count) {
    OpenCompany company;
    // They are no columns of the table, and SaveRecord writes all.
    mainQuery().RunSQL(QStringLiteral("Delete From ObjectRows Where FieldName In ('BroughtBed','BroughtBes')"));
    installLook();
    EntryWindow window(entryProfile);
    if (!window.openUnseen(openingBalances)) throw std::runtime_error("the opening balances didn't open");
    GridTable& grid = window.grid().table();
    {
        // The block ends the bulk writing before the command is timed.
        const BulkWrite writing(grid);
        grid.setRowCount(count + 1);
        for (int row = 1; row <= count; ++row) {
            grid.SetByField(u"SubjectCode", row, "103001");
            grid.SetByField(u"Bedehkar", row, QString::number(row));
        }
    }
    QString result;
    // One round only: the command changes the books, so a second round would start from rows
    // already saved.
    const double seconds = secondsOf(1, [&] { window.ActionForm(save.name, save.p1, save.p2, save.p3, result); }, 1);
    // Debits run from 1 to count, so none is zero and each saved row is counted by Bedehkar>0.
    if (companyQuery().ExecSQL(QStringLiteral("Select DocCode From Documents Where Bedehkar>0")) != count)
        throw std::runtime_error("the rows weren't saved");
    return seconds;
}

double growthOf(const Step& save) {
    const double few = secondsOfSave(save, scaled(1'000)), many = secondsOfSave(save, scaled(10'000));
    std::printf("%s: %.0f ms, %.0f ms\n", qPrintable(save.name), few * 1000, many * 1000);
    return many / few;
}

const Mark records("saving records: 10,000 rows / 1,000", 15, [] { return growthOf({"SaveRecord", "DocCode"}); });
const Mark voucher("saving a voucher: 10,000 rows / 1,000", 15,
                   [] { return growthOf({"SaveToSanadAvalDoreh", "Documents", "AvalDoreh", "15"}); });

}  // namespace
