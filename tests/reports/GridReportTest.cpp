/*
 * Prints grids that the tests fill themselves and compares the captured pages with figures worked
 * out from the rows. A test adds columns, sets the row count and the cells, then passes the grid's
 * address to print, which runs ShowReport and hands back a Printout whose text, marks and page
 * count are checked. Row 0 is the heading and column 0 is there before a test starts, so data
 * begins at row 1 and column 1. Some tests also set shared state in frmReports(), printState() or
 * the session before they print.
 */
#include "Paper.h"
#include "catalog/Definition.h"
#include "reports/pages/ReportPages.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QRegularExpression>
#include <QTemporaryDir>

using ListPrint = Paper;

TEST_F(ListPrint, LedgerWithGroupsPanelsAndSubtotals) {
    addColumn("Date", "تاریخ", EtDate, 80).Alignment = taCenter;
    addColumn("Note", "شرح", EtText, 260);
    addColumn("Debit", "بدهکار", EtCurency, 100).GroupName = "Turnover";
    addColumn("Credit", "بستانکار", EtCurency, 100).GroupName = "Turnover";
    TZyColumn& balance = addColumn("Balance", "مانده", EtCurency, 100);
    balance.FooterKind = fkResult;
    // With fkResult the footer shows this ready text instead of a sum. The slash comes out as a
    // comma, -9,000, whereas adding up the cells would give tens of millions.
    balance.FooterResult = "-9/000";
    addColumn("Secret", "پنهان", EtText, 50).PrintVisible = false;
    grid.Groups.push_back({.Name = "Turnover", .Title = "گردش", .Font = {}, .Columns = {}});
    grid.setRowCount(61);
    for (int row = 1; row <= 60; ++row) {
        const QStringList cells{"1405/01/16", row % 2 ? "نام (ABC 12)" : "اصلاح -500 بابت چک 12-3456 کالای A4-8010",
                                "1000",       "0",
                                "-1250000",   "x"};
        for (int column = 0; column < cells.size(); ++column) grid.setCell(column + 1, row, cells[column]);
    }
    // Row 2 is hidden here and rowLook makes row 5 a subtotal, so neither is added: 58 of the 60
    // rows at 1,000 each give the debit total of 58,000.
    grid.setRowHidden(2, true);
    const Printout ledger = print({.ReportTitle = "دفتر معین",
                                   .MaGrid = &grid,
                                   .PnlBottom = {{"جمع چک‌ها", "-2/500", true}, {"خالی", ""}},
                                   .filter = "از 1405/01/01 تا 1405/01/31",
                                   .rowLook = [](int row) { return row == 5 ? RowLook::Subtotal : RowLook::Data; },
                                   .SubjectCode = "103001",
                                   .ShowSubjectTiltes = true});
    savePage(ledger, 0, "ledger-1");
    savePage(ledger, 1, "ledger-2");
    EXPECT_EQ(ledger.report, "ListReport");
    ASSERT_EQ(ledger.pageCount(), 2);
    EXPECT_SHOWS(ledger.text(1), "حساب: 103001 ");
    EXPECT_SHOWS(ledger.text(1), "گردش");
    // The carried debit is derived from the page itself. Each printed row shows -1,250,000 once,
    // and one is taken off for row 5, which is shown but not summed: 31 such rows would carry
    // 30,000.
    EXPECT_SHOWS(ledger.text(0),
                 QStringLiteral("نقل به صفحه بعد | %1,000 | 0").arg(ledger.text(0).count("-1,250,000") - 1));
    EXPECT_SHOWS(ledger.text(1), "جمع | 58,000 | 0 | -9,000\nجمع چک‌ها: -2,500");
    EXPECT_LACKS(ledger.text(), "پنهان");
    // A bottom line with an empty value is dropped together with its label.
    EXPECT_LACKS(ledger.text(), "خالی");
}

TEST_F(ListPrint, AnAttachmentOutsideTheDataFolderIsPrinted) {
    const QTemporaryDir folder;
    QImage red(20, 20, QImage::Format_RGB32);
    red.fill(Qt::red);
    ASSERT_TRUE(red.save(folder.filePath("a.png")));
    fillLedger(1);
    addColumn("Photo", "Photo", EtImage, 60);
    // The cell holds two paths parted by ^. No b.png is written, and the picture that does exist
    // must be printed all the same. Photo is column 3, behind Note and Debit.
    grid.setCell(3, 1, folder.filePath("a.png") + "^" + folder.filePath("b.png"));
    const Printout list = print({.MaGrid = &grid});
    const Page page = list.pages->page(0);
    const auto picture = std::ranges::find(page.marks, Mark::Picture, &Mark::kind);
    ASSERT_NE(picture, page.marks.end());
    EXPECT_EQ(list.picture(0, 1).pixelColor(page.onPaper(picture->place).center().toPoint()), QColor(Qt::red));
}

TEST_F(ListPrint, AColumnThatIsOnlyPrintedIsSummedAnew) {
    fillLedger(3);
    // The column is hidden in the grid but keeps PrintVisible, so it is printed. Its old result
    // must give way to 1,000 + 2,000 + 3,000.
    grid.column(2).FooterResult = "1000";  // from when it was on show
    grid.column(2).setVisible(false);
    EXPECT_SHOWS(print({.MaGrid = &grid}).text(), "جمع | 6,000");
}

TEST_F(ListPrint, CarriedQuantitiesReadLikeTheTotal) {
    addColumn("Note", "Note", EtText, 300);
    addColumn("Stock", "Stock", EtNumber, 120).FooterKind = fkSum;
    grid.setRowCount(61);
    for (int row = 1; row <= 60; ++row) grid.setCell(2, row, "500");
    const QString text = print({.MaGrid = &grid}).text();
    // The carried quantity needs its thousands comma as well. Two digits before the comma mean at
    // least 20 rows were carried, since 20 × 500 = 10,000.
    EXPECT_TRUE(QRegularExpression("نقل از صفحه قبل \\| \\d\\d,\\d00").match(text).hasMatch()) << text.toStdString();
    EXPECT_SHOWS(text, "جمع | 30,000");
}

TEST_F(ListPrint, ACodeBreaksBeforeNobodyCanReadIt) {
    fillLedger(2);
    const QString slightlyLong(70, u'N'), veryLong(200, u'N');
    grid.setCell(1, 1, slightlyLong);
    grid.setCell(1, 2, veryLong);
    const Page page = print({.MaGrid = &grid}).pages->page(0);
    for (const QString& code : {slightlyLong, veryLong}) {
        const auto cell = std::ranges::find(page.marks, code, &Mark::text);
        ASSERT_NE(cell, page.marks.end());
        // At a print width of 300, 70 letters have to stay on one line and 200 have to wrap.
        EXPECT_EQ(cell->wraps, code == veryLong);
    }
}

TEST_F(ListPrint, EmptyListStillHasItsPage) {
    fillLedger(0);
    const Printout list = print({.ReportTitle = "Empty", .MaGrid = &grid});
    EXPECT_EQ(list.pageCount(), 1);
    EXPECT_SHOWS(list.text(), "ردیف | Note | Debit\nجمع | 0");
}

TEST_F(ListPrint, WideListsTurnShrinkAndGoOnInStrips) {
    struct Case {
        int columns;
        const char* layout;
        const char* used;
        bool landscape;
        int pages;
    };
    // The columns pile up in one grid from case to case, so the cases must stay in rising order.
    // With no layout named, the seventh column switches to LandscapeReport; a named ListReport is
    // kept and turns its page at nine. Thirteen columns no longer fit and need a second strip.
    for (const Case& each : {Case{6, "", "ListReport", false, 1},
                             {7, "", "LandscapeReport", true, 1},
                             {8, "ListReport", "ListReport", false, 1},
                             {9, "ListReport", "ListReport", true, 1},
                             {12, "", "LandscapeReport", true, 1},
                             {13, "", "LandscapeReport", true, 2}}) {
        // Column 0 is counted too, so the loop stops at one more than the case asks for. The title
        // takes the count before the column is added, which makes the last one C13 when there are
        // 13.
        while (grid.columnCount() <= each.columns)
            addColumn("", QStringLiteral("C%1").arg(grid.columnCount()), EtText, 100);
        const Printout list = print({.BaseReportName = each.layout, .MaGrid = &grid});
        EXPECT_EQ(list.report, each.used);
        EXPECT_EQ(list.pages->page(0).landscape, each.landscape) << each.columns;
        ASSERT_EQ(list.pageCount(), each.pages) << each.columns;
        EXPECT_SHOWS(list.text(each.pages - 1), QStringLiteral("| C%1\n").arg(each.columns));
    }
}

TEST_F(ListPrint, EnglishListWithoutStoredLayouts) {
    speakEnglish();
    fillLedger(200);
    const Printout stored = print({.ReportTitle = "Ledger", .MaGrid = &grid, .DtLine = 2});
    savePage(stored, 1, "ledger-english");
    EXPECT_EQ(stored.report, "ListReportEng");
    // From here on no layout with Model=2 is stored. The list must still come out complete and
    // without a message.
    mainQuery().RunSQL("Delete From Objects Where Model=2");
    const Printout list = print({.ReportTitle = "Ledger", .MaGrid = &grid});
    EXPECT_TRUE(windows.messages.isEmpty());
    EXPECT_EQ(list.text().count("| line "), 200);
    // The sum of 1 to 200 is 200 × 201 / 2 = 20,100, times 1,000.
    EXPECT_SHOWS(list.text(list.pageCount() - 1), "200 | line 200 | 200,000\nTotal | 20,100,000");
}

TEST_F(ListPrint, RowsOfAnotherGridRowHeightAndTitleOnce) {
    fillLedger(1);
    GridTable other(TableKind::RamTable);
    if (other.columnCount() == 0) other.addColumn();
    // The columns printed come from grid, the rows from this table, and the field name Debit links
    // the two. Only 20 rows of 7 can give the 140 expected below.
    other.addColumn().FieldName = "Debit";
    other.columnsChanged();
    other.setRowCount(21);
    for (int row = 1; row <= 20; ++row) other.setCell(1, row, "7");
    frmReports().GridAdo = &other;
    frmReports().KindReport = 1;
    printState().ReportRowHeight = 60;
    const Printout list = print({.ReportTitle = "Cheques", .MaGrid = &grid});
    // The global form would otherwise keep a pointer to a local table that is gone after the test.
    frmReports().GridAdo = nullptr;
    ASSERT_EQ(list.pageCount(), 2);
    EXPECT_EQ(list.text().count("Cheques"), 1);
    EXPECT_SHOWS(list.text(1), "جمع | 140");
    // The row height holds for one print and is back to 0 afterwards.
    EXPECT_EQ(printState().ReportRowHeight, 0);
}

TEST_F(ListPrint, TimeGrowsWithTheRowsOnly) {
    fillLedger(100000);
    // std::clock measures processor time, so waiting for other programs hardly counts. The text
    // check makes sure that the last row was really printed.
    const auto timed = [&] {
        const std::clock_t start = std::clock();
        const Printout list = print({.MaGrid = &grid});
        EXPECT_SHOWS(list.text(list.pageCount() - 1), QStringLiteral("line %1 ").arg(grid.rowCount() - 1));
        return double(std::clock() - start);
    };
    const double whole = std::min({timed(), timed(), timed()});  // the first also pays for fresh memory
    grid.setRowCount(10001);
    EXPECT_LT(whole, 50 * timed());  // a tenth of the rows: quadratic time would be 100
}
