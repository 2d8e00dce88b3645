/*
 * Prints invoices, receipts and cheque papers from the stored layouts FormChap1 to FormChap3 and
 * checks their text, the places of their marks and their page counts. Documents are put into the
 * company's tables with addInvoice, while the layouts are rows of Objects in the main database,
 * which some tests change before they print. SqlCommand picks the documents, so it decides what is
 * on paper. The last tests need no company: they check how a condition is put into a statement and
 * how barcodes are built and drawn.
 */
#include "Paper.h"
#include "catalog/Definition.h"
#include "reports/Printing.h"
#include "reports/layout/ReportData.h"
#include "reports/pages/Barcode.h"
#include "reports/pages/ReportPages.h"

#include <QProcess>
#include <QScopedValueRollback>
#include <QTemporaryDir>

using StoredReport = Paper;

TEST_F(StoredReport, InvoiceOfTwoPagesCarriesItsTotal) {
    addInvoice(1, 45);
    // A second invoice in the table shows that the condition keeps it out; the 45 units counted
    // below are all from the first.
    addInvoice(2, 1);
    TFormInfo form;
    form.SetValue("Variable.PaperOpen", "-1,250");
    const Printout invoice = print({.BaseReportName = "FormChap1",
                                    .ReportTitle = "فاکتور فروش",
                                    .SqlCommand = "(FactorId=1)",
                                    .FormInfoH = &form});
    savePage(invoice, 0, "invoice-1");
    savePage(invoice, 1, "invoice-2");
    ASSERT_EQ(invoice.pageCount(), 2);
    for (const int page : {0, 1}) {
        EXPECT_SHOWS(invoice.text(page), "شرکت بازرگانی نمونه | فاکتور فروش | شماره: 101");
        EXPECT_SHOWS(invoice.text(page), "ردیف | کد کالا | نام کالا");
        EXPECT_SHOWS(invoice.text(page), QStringLiteral("صفحه %1 از 2").arg(page + 1));
    }
    // Each row shows its unit once and costs 1,000,000, so the units on the first page give the
    // sum carried: 30 rows make 30,000,000. The same line must end page one and open page two.
    const QString carried = QStringLiteral(" | %1,000,000\n").arg(invoice.text(0).count("عدد"));
    EXPECT_SHOWS(invoice.text(0), "نقل به صفحه بعد" + carried);
    EXPECT_SHOWS(invoice.text(1), "نقل از صفحه قبل" + carried);
    EXPECT_EQ(invoice.text().count("عدد"), 45);
    EXPECT_SHOWS(invoice.text(0), "1 | 110200 | نام (ABC 12) | عدد | 2 | 500,000 | 1,000,000");
    // 45 rows make 45,000,000, less the discount of 100,000.
    EXPECT_SHOWS(invoice.text(1), "مبلغ نهایی (ریال) | 44,900,000");
    EXPECT_SHOWS(invoice.text(1), "مانده برگه: -1,250");
    EXPECT_LACKS(invoice.text(), "ارزش افزوده");
    EXPECT_LACKS(invoice.text(), "کارت");
}

// Beside the right amount a screw would cost nothing.
TEST_F(StoredReport, UnitPricesAreShownBelowTheCent) {
    addInvoice(1, 1);
    speakEnglish();
    // The number format is shared by the whole program; the guard puts the old value back at the
    // end of the test, also when a check fails.
    const QScopedValueRollback cents(numberFormat().roundFactor, 2);
    // Two decimals are the least, not the most: 7.5 is filled up to 7.50, 1.459 keeps its third,
    // and 33.333333 ends after four.
    for (const auto& [price, printed] :
         {std::pair{"0.012", "0.012"}, {"1.459", "1.459"}, {"7.5", "7.50"}, {"33.333333", "33.3333"}}) {
        companyQuery().RunSQL(sql("Update FactorRow Set Fi=%s", price));
        EXPECT_SHOWS(print({.BaseReportName = "FormChap1", .SqlCommand = "FactorId=1"}).text(),
                     QStringLiteral("2 | %1 | 1,000,000").arg(printed));
    }
}

TEST_F(StoredReport, SummaryNeverStandsAloneAndNothingLeavesThePaper) {
    // Growing row by row moves the summary across the foot of the page, including the lengths at
    // which it just fits or just does not. The row count doubles as the invoice's id.
    for (int rows = 20; rows <= 34; ++rows) {
        addInvoice(rows, rows);
        const Printout invoice = print({.BaseReportName = "FormChap1", .SqlCommand = sql("FactorId=%n", rows)});
        // At least one item must stand on the page that holds the summary.
        EXPECT_SHOWS(invoice.text(invoice.pageCount() - 1), "عدد");
        for (int index = 0; index < invoice.pageCount(); ++index) {
            const Page page = invoice.pages->page(index);
            // The last mark belongs to the foot. All others either stand on that same line or end
            // above it, so nothing runs into the foot or past it.
            const double foot = page.marks.back().place.top();
            for (const Mark& mark : page.marks) EXPECT_TRUE(mark.place.top() == foot || mark.place.bottom() <= foot);
        }
    }
}

TEST_F(StoredReport, SumsStandUnderTheAmountsOfTheRows) {
    addInvoice(1, 2);
    const Page page = print({.BaseReportName = "FormChap1", .SqlCommand = "FactorId=1"}).pages->page(0);
    const auto edgeOf = [&](const QString& amount) {
        const auto mark = std::ranges::find(page.marks, amount, plainText);
        return mark == page.marks.end() ? -1 : mark->place.right();
    };
    // edgeOf gives -1 for an amount that is missing. Without this check, two missing amounts would
    // count as being in line.
    EXPECT_GT(edgeOf("1,000,000"), 0);
    EXPECT_EQ(edgeOf("1,900,000"), edgeOf("1,000,000"));
}

TEST_F(StoredReport, AMissingValueMovesNoTextFromItsMargin) {
    addInvoice(1, 1);
    // A label joined to an empty value would end in a space, and that space would push
    // right-aligned text away from its margin.
    for (const Mark& mark : print({.BaseReportName = "FormChap1", .SqlCommand = "FactorId=1"}).pages->page(0).marks)
        EXPECT_FALSE(mark.text.endsWith(u' ')) << mark.text.toStdString();
}

TEST_F(StoredReport, AnInvoiceThatWasTurnedFillsItsPaper) {
    addInvoice(1, 2);
    // Upright, turned, and turned with a wide left margin: in each case the layout has to use the
    // width that is left.
    for (const char* change : {"Orientation=0", "Orientation=1", "Orientation=1,LeftMargin=30"}) {
        const bool isTurned = QLatin1String(change) != QLatin1String("Orientation=0");
        mainQuery().RunSQL(QStringLiteral("Update Objects Set %1 Where Name='FormChap1'").arg(QLatin1String(change)));
        const Printout invoice = print({.BaseReportName = "FormChap1", .SqlCommand = "FactorId=1"});
        savePage(invoice, 0, isTurned ? "invoice-turned" : "invoice-upright");
        const Page page = invoice.pages->page(0);
        QRectF written;
        // Unites the places of all marks that carry text. Marks are measured before zooming, hence
        // the factor when their width is compared with the page.
        for (const Mark& mark : page.marks)
            if (!mark.text.isEmpty()) written |= mark.place;
        EXPECT_EQ(page.landscape, isTurned);
        EXPECT_GT(written.width() * page.zoom, 0.85 * page.size.width());
    }
}

TEST_F(StoredReport, OnLargerPaperNoLineIsLongerThanItsTable) {
    addInvoice(1, 2);
    mainQuery().RunSQL("Update Objects Set PaperSize='A3' Where Name='FormChap1'");
    const Page page = print({.BaseReportName = "FormChap1", .SqlCommand = "FactorId=1"}).pages->page(0);
    double longest = 0;
    for (const Mark& mark : page.marks)
        if (mark.kind == Mark::Line) longest = std::max(longest, mark.place.width());
    // The table keeps its width of 718 on A3, and the rules drawn with it must not stretch to the
    // larger page.
    EXPECT_NEAR(longest, 718, 1);
}

TEST_F(StoredReport, ALabelGivesWayBeforeItsTotal) {
    addInvoice(1, 2);
    companyQuery().RunSQL("Update Factor Set C1=11228412586600");
    // English comes second because speakEnglish is not taken back within the loop.
    for (const bool english : {false, true}) {
        if (english) speakEnglish();
        const Page page = print({.BaseReportName = "FormChap1", .SqlCommand = "FactorId=1"}).pages->page(0);
        const auto total = std::ranges::find(page.marks, "11,228,412,586,600", plainText);
        ASSERT_NE(total, page.marks.end());
        // The label is the mark just before the total; the check of the line below makes sure that
        // the two belong together.
        const Mark& label = *std::prev(total);
        EXPECT_EQ(label.line, total->line);
        // The total gets its full text width, with 0.01 allowed for rounding. The label may be
        // squeezed, but has to keep more than half of what it needs.
        EXPECT_GE(total->place.width() + 0.01, textWidth(total->text, total->look));
        EXPECT_FALSE(label.place.intersects(total->place));
        EXPECT_GT(label.place.width(), textWidth(label.text, label.look) / 2) << "nobody can read it";
    }
}

TEST_F(StoredReport, EachDocumentBeginsItsOwnPages) {
    addInvoice(1, 2);
    addInvoice(2, 3);
    const Printout both = print({.BaseReportName = "FormChap1", .SqlCommand = "FactorId=1 Or FactorId=2"});
    // Five rows would fit on one page, so the second page comes from the change of document. Row
    // numbers and page count start again with it.
    ASSERT_EQ(both.pageCount(), 2);
    EXPECT_SHOWS(both.text(1), "شماره: 102");
    EXPECT_SHOWS(both.text(1), "1 | 110200");
    EXPECT_SHOWS(both.text(1), "صفحه 1 از 1");
}

// Behind a comment or semicolon the condition would be lost: all documents would be printed, or none.
TEST_F(StoredReport, RemarksOfALayoutHideNoCondition) {
    addInvoice(1, 2);
    addInvoice(2, 3);
    // The first remark holds an apostrophe and the second an open bracket; neither may be taken
    // for the start of a string or a nested query.
    for (const char* statement : {"Select * From FactorPrint -- it's all", "/* ( */ Select * From FactorPrint;"}) {
        // DataSet is emptied along with it so that the statement in SqlField is what gets printed.
        mainQuery().RunSQL(sql("Update Objects Set DataSet='',SqlField=%s Where Name='FormChap1'", statement));
        EXPECT_EQ(print({.BaseReportName = "FormChap1", .SqlCommand = "FactorId=1"}).pageCount(), 1) << statement;
    }
}

TEST_F(StoredReport, BlankRowsFillTheLastPage) {
    addInvoice(1, 23);
    const Printout invoice = print({.BaseReportName = "FormChap1", .SqlCommand = "FactorId=1", .rowsPerPage = 10});
    // 23 rows at 10 a page make 10, 10 and 3, so seven blank rows fill up the last page.
    ASSERT_EQ(invoice.pageCount(), 3);
    EXPECT_EQ(invoice.text(2).count("عدد"), 3);
    // Counts rows by their leftmost cell: an unfilled box that starts at the left edge, which
    // leaves out shaded headings.
    const auto priceCells = [](const Mark& mark) {
        return mark.kind == Mark::Box && !mark.fill.isValid() && mark.place.left() < 1;
    };
    EXPECT_EQ(std::ranges::count_if(invoice.pages->page(2).marks, priceCells), 10 + 1);  // and the sum brought forward
    // The blank rows exist on paper alone; the table still has its 23.
    EXPECT_EQ(companyQuery().ExecSQL("Select * From FactorRow"), 23);
}

TEST_F(StoredReport, ReceiptIsAsLongAsItsRows) {
    addInvoice(1, 4);
    addInvoice(2, 90);
    const Printout small = print({.BaseReportName = "FormChap2", .SqlCommand = "FactorId=1"});
    const Printout large = print({.BaseReportName = "FormChap2", .SqlCommand = "FactorId=2"});
    savePage(small, 0, "receipt");
    ASSERT_EQ(large.pageCount(), 1);
    // At least 40 units a row for 90 rows, all on one page, whereas four rows stay below 500.
    EXPECT_GT(large.pages->page(0).size.height(), 90 * 40);
    EXPECT_LT(small.pages->page(0).size.height(), 500);
    EXPECT_SHOWS(small.text(), "2 × 500,000 | 1,000,000");
    EXPECT_EQ(std::ranges::count(small.pages->page(0).marks, Mark::Barcode, &Mark::kind), 1);
}

TEST_F(StoredReport, ChequePaperShowsTheWindowsBalance) {
    addInvoice(1, 2);
    companyQuery().RunSQL("Update FactorRow Set FC8=N'اسناد دریافتنی',FC16='774411',FC14='1405/03/01',FC12=N'ملت'");
    TFormInfo form;
    // Just the balance afterwards is handed over, so its line is printed and the one for the
    // previous balance is missing altogether.
    form.SetValue("Variable.PaperAfter", "1,250,000 بدهکار");
    const Printout cheques = print(
        {.BaseReportName = "FormChap3", .ReportTitle = "دریافت چک", .SqlCommand = "FactorId=1", .FormInfoH = &form});
    savePage(cheques, 0, "cheques");
    EXPECT_SHOWS(cheques.text(), "774411 | 1405/03/01 | ملت | 1,000,000");
    EXPECT_SHOWS(cheques.text(), "مانده حساب: 1,250,000 بدهکار");
    EXPECT_LACKS(cheques.text(), "مانده قبلی");
}

TEST_F(StoredReport, EnglishReadsFromTheLeft) {
    addInvoice(1, 5);
    speakEnglish();
    setOption("CorporationName", "Sample Trading Co.");
    const Printout invoice =
        print({.BaseReportName = "FormChap1", .ReportTitle = "Sale invoice", .SqlCommand = "FactorId=1"});
    savePage(invoice, 0, "invoice-english");
    EXPECT_FALSE(invoice.pages->page(0).rightToLeft);
    EXPECT_SHOWS(invoice.text(), "No. | Code | Item | Unit | Qty | Unit price | Amount");
    // Five rows make 5,000,000, less the discount of 100,000.
    EXPECT_SHOWS(invoice.text(), "Amount due (rials) | 4,900,000");
}

TEST_F(StoredReport, ATelephoneBehindAPersianLetterStaysWholeInEnglish) {
    speakEnglish();
    const auto painted = [](const QString& text) {
        Page page;
        page.marks = {{.place = {0, 0, 300, 30}, .text = text, .look = {.latin = true}}};
        QImage image(300, 30, QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        paint(painter, page);
        return image;
    };
    // After a Persian letter the bidirectional rules treat digits as Arabic numbers, and the
    // hyphen no longer holds the two groups together, so they would swap sides. The second text
    // isolates the number by hand with U+2066 and U+2069; painting the plain one must give the
    // same picture, dot for dot.
    EXPECT_EQ(painted("Phone: 021-5555 و 021-5566"), painted("Phone: 021-5555 و \u2066021-5566\u2069"));
}

TEST_F(StoredReport, OnlyRealPrintsAreCounted) {
    QTemporaryDir folder;
    PrintCapture files(folder.path());
    addInvoice(1, 45);
    // The report is found whatever the case of its name. This call only shows it, so the counter
    // stays at 0.
    EXPECT_EQ(frmReports().ShowReport("FactorId=1", frmReports().FindReportID("formchap1")), 2467);
    EXPECT_EQ(printState().PrintCounter, 0);
    frmReports().ShowReport(
        {.BaseReportName = "FormChap1", .WithDelay = false, .SqlCommand = "FactorId=1", .copies = 3});
    // Copies count one by one.
    EXPECT_EQ(printState().PrintCounter, 3);
    QFile pdf(folder.filePath("2.pdf"));
    ASSERT_TRUE(pdf.open(QIODevice::ReadOnly));
    const QByteArray bytes = pdf.readAll();
    // The line end keeps the /Pages node out of the count. The three copies add no pages to the
    // file.
    EXPECT_EQ(bytes.count("/Type /Page\n"), 2);
    // A4 is 210 mm wide, which is 210 × 72 / 25.4 = 595.3 points.
    EXPECT_TRUE(bytes.contains("/MediaBox [0 0 595"));
    // QFile::copy does not overwrite, so the picture of an earlier run has to go first.
    QFile::remove(SUITE_SOURCE_DIR "/build/pictures/print-invoice.pdf");
    pdf.copy(SUITE_SOURCE_DIR "/build/pictures/print-invoice.pdf");
}

TEST_F(StoredReport, FailuresAreToldAndLeaveNothingBehind) {
    // The apostrophe must reach the query and the message unharmed.
    EXPECT_EQ(frmReports().ShowReport({.BaseReportName = "O'Nothing"}), -1);
    EXPECT_SHOWS(windows.messages.join(' '), "گزارشی با نام O'Nothing در لیست گزارش ها وجود ندارد");
    EXPECT_EQ(frmReports().FindReportID("SaleInvoice"), -1);  // a form is no report
    EXPECT_EQ(frmReports().FindReportID({}), 68);

    frmReports().KindReport = 1;
    EXPECT_ANY_THROW(frmReports().ShowReport({.BaseReportName = "FormChap1", .SqlCommand = "NoColumn=1"}));
    // KindReport is reset even though ShowReport left by an exception, so the next report does not
    // start with it.
    EXPECT_EQ(frmReports().KindReport, 0);
    PrintCapture nowhere("/no/such/folder");
    EXPECT_ANY_THROW(frmReports().ShowReport({.BaseReportName = "FormChap1", .WithDelay = false}));
    // A print that can't be written is not counted.
    EXPECT_EQ(printState().PrintCounter, 0);
}

TEST(ReportStatement, TakesItsConditionAtTheRightPlace) {
    // Statement, condition and expected result. The condition goes before Group By or Order By. An
    // existing Where is put in brackets, because And binds tighter than Or and p=1 would otherwise
    // get past x=1. A leading And is dropped, an order in the condition replaces the statement's
    // own, and a Union is wrapped as a subquery. Keywords inside brackets, strings or quoted names
    // do not count.
    const char* cases[][3] = {
        {"Select * From T", "", "Select * From T"},
        {"Select * From T Order By a", "x=1 Or x=2", "Select * From T where (x=1 Or x=2) Order By a"},
        {"Select a From T Where p=1 Or p=2 Group By a", "x=1",
         "Select a From T where (p=1 Or p=2) And (x=1) Group By a"},
        {"Select (Select 1 Where 1=1),'where' From T", " And x=1",
         "Select (Select 1 Where 1=1),'where' From T where (x=1)"},
        {"Select * From T Order By a", "x='order by' order by b", "Select * From T where (x='order by') order by b"},
        {"Select a From T Union Select a From U", "a=1",
         "Select * From (Select a From T Union Select a From U) Report where (a=1)"},
        {"Select 1 As [it's],2 As \"it's\",3 As [a]]'] From T", "a=1",
         "Select 1 As [it's],2 As \"it's\",3 As [a]]'] From T where (a=1)"},
    };
    for (const auto& [statement, condition, whole] : cases)
        EXPECT_EQ(withCondition(statement, condition), QString(whole));
}

TEST(Barcode, IsCode128) {
    const Bars code = code128("۱۲۸۴");
    // Persian digits are packed in pairs like Latin ones, 12 and 84, so four signs of 11 modules
    // and a stop of 13 make 57.
    EXPECT_EQ(code.modules, 11 * 4 + 13);  // start, two pairs of digits, check sign, stop
    // Each pair is the position and width of a bar: 2 black, 1 white, 1 black, 2 white, 3 black is
    // how start code C begins.
    const std::vector<std::pair<int, int>> startC{{0, 2}, {3, 1}, {6, 3}};
    // std::equal reads as many bars as startC has, so there must be enough of them.
    ASSERT_GT(code.bars.size(), 3u);
    EXPECT_TRUE(std::equal(startC.begin(), startC.end(), code.bars.begin()));
    EXPECT_EQ(code128("").modules, 0);
}

// An item's code on the narrowest label, as a label printer draws it: eight dots a millimetre, each black that is
// touched.
TEST(Barcode, HasEvenBarsOnALabelPrinter) {
    // A label of 35 mm has 280 printer dots. Each is drawn as 10 pixels, so that a bar covering
    // part of a dot can be seen.
    constexpr int fine = 10, dotsAcross = 35 * 8;
    QImage label(dotsAcross * fine, 1, QImage::Format_Grayscale8);
    label.fill(Qt::white);
    QPainter painter(&label);
    painter.scale(label.width() / (35 * dotsPerMillimetre), 1);
    paintBarcode(painter, {0, 0, 35 * dotsPerMillimetre, 1}, "6262000031812");
    // Drawing has to be finished before the pixels are read.
    painter.end();
    const auto isBlack = [&](int dot) {
        for (int part = 0; part < fine; ++part)
            if (qGray(label.pixel(dot * fine + part, 0)) < 128) return true;
        return false;
    };
    // Lengths of the stretches of one colour, in dots: white, white, black, black, white gives 1,
    // 2, 1. The first comes out one short because counting starts at dot 1, which does no harm as
    // the check below skips the first and last, the margins.
    std::vector<int> runs{0};
    for (int dot = 1; dot < dotsAcross; ++dot) {
        if (isBlack(dot) != isBlack(dot - 1)) runs.push_back(0);
        ++runs.back();
    }
    ASSERT_GT(runs.size(), 60u);
    // With two dots to a module, each bar and gap must be an even number of dots. An odd one would
    // mean that a bar did not begin or end on a dot and had grown at its neighbour's cost.
    for (size_t run = 1; run + 1 < runs.size(); ++run) EXPECT_EQ(runs[run] % 2, 0) << "run " << run;
}
