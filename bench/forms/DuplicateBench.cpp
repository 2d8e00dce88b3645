// The searches for a duplicate number in a data-entry grid, on ten times the rows. None is found, so all are read.
#include "actions/engines/rows/BulkWrite.h"
#include "forms/entry/EntryWindow.h"
#include "support/Marks.h"
#include "support/OpenCompany.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Theme.h"

namespace {

// Fills the entry grid and the Documents table with the same number of rows, then times one search
// command, handed in as a Step. Each mark goes through growthOf, which divides the time for the
// larger count by the time for the smaller one: near 10 means linear growth, near 100 quadratic.
// Every measurement opens its own company and window, so nothing carries over from one size to the
// next.
constexpr int groupReceipt = 5181;

// As many voucher lines stand in the books as rows in the grid.
double secondsOfSearch(const Step& search, int count) {
    OpenCompany company;
    installLook();
    EntryWindow window(entryProfile);
    if (!window.openUnseen(groupReceipt)) throw std::runtime_error("the receipt didn't open");
    GridTable& grid = window.grid().table();
    const BulkWrite writing(grid);
    grid.setRowCount(count + 1);
    sqlserver::Transaction transaction(company.books.connection());
    for (int row = 1; row <= count; ++row) {
        grid.SetByField(u"SubjectCode", row, "103001");
        grid.SetByField(u"FC3", row, QString::number(700'000 + row));
        // The books get F8 values from 1 to count, the grid gets FC3 values from 700001, so the
        // two can't meet at 10,000 rows.
        companyQuery().RunSQL(QString("Insert Into Documents (SanadYear,F8) Values (1405,'%1')").arg(row));
    }
    transaction.commit();
    QString result;
    const double seconds =
        secondsOf(20, [&] { window.ActionForm(search.name, search.p1, search.p2, search.p3, result); });
    // 700001 is the FC3 of row 1; another answer throws, so a refused number is never reported as
    // a time.
    if (result != u"700001") throw std::runtime_error("the number wasn't accepted");
    return seconds;
}

double growthOf(const Step& search) {
    const double few = secondsOfSearch(search, scaled(1'000)), many = secondsOfSearch(search, scaled(10'000));
    std::printf("%s: %.3f ms, %.3f ms\n", qPrintable(search.name), few * 1000, many * 1000);
    return many / few;
}

const Mark inGrid("duplicate in the grid: 10,000 rows / 1,000", 15,
                  [] { return growthOf({"SearchInGrid", "SubjectCode,FC3", "FC3"}); });
const Mark ofCheques("duplicate cheque in the grid: 10,000 rows / 1,000", 15,
                     [] { return growthOf({"SearchInGridShenavar", "FC3,SubjectCode,Price", "FC3"}); });
const Mark inBooks("duplicate in the books: 10,000 lines / 1,000", 15,
                   [] { return growthOf({"SearchInDocument", "F8='[FC3]'", {}, "FC3"}); });

}  // namespace
