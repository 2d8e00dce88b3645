// Printed layouts and the printed columns of lists are changed by keys and by the mouse, and paper shows it.
#include "catalog/Definition.h"
#include "designer/reports/LayoutCanvas.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "reports/PrintCapture.h"
#include "session/Services.h"
#include "support/DefinitionRows.h"
#include "support/QtPrinters.h"

#include <gtest/gtest.h>
#include <QApplication>
#include <QMouseEvent>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QToolButton>

namespace {

// Changes printed layouts and list columns in the report designer and checks both what is stored
// and what is printed. A test opens a layout, edits it by keys or by mouse events sent to the
// canvas, and saves or discards the draft. storedPlace and rowsOf read the stored definition, so
// they show nothing of a draft until it is saved, whereas printedBy shows the draft when it is
// called from the designer. Documents that a page needs are entered first, mostly through buys.
const QString designer = "طراحی گزارش";
// Numbers of the bands as the canvas counts them. Points given to drags and onScreen are measured
// within their band.
constexpr int title = 0, summary = 3, footer = 4;

// Goes through the connection of DmLocal, where she.books has its own way to the company's data.
void changesCatalog(Bookkeeper& she, const QString& statement) {
    she.looks([&] { DmLocal().connection().run(statement); });
}

QStringList rowsOf(Bookkeeper& she, const QString& name) {
    QStringList rows;
    she.looks([&] { rows = definitionRows(name); });
    return rows;
}

// "RepTitle 0,0,290,32", as the invoice's layout is stored.
QString storedPlace(Bookkeeper& she, const QString& element) {
    // Reads the stored definition, not the canvas. The class name tells which band holds the
    // element. A removed element gives an empty text, and one stored twice would show as two
    // places joined by a semicolon.
    QStringList places;
    she.looks([&] {
        const auto paper = definition("FormChap1");
        for (const TDualList& row : paper->rows) {
            const QRectF at = placeOf(row);
            if (row.ByName(u"RowName") == element)
                places += row.ByName(u"ClassName") +
                          QString(" %1,%2,%3,%4").arg(at.left()).arg(at.top()).arg(at.width()).arg(at.height());
        }
    });
    return places.join("; ");
}

// Between two points of the layout, each in its band.
void drags(Bookkeeper& she, int fromBand, QPointF from, int toBand, QPointF to) {
    // The canvas must have the focus, as it is taken from there; the cast throws for another
    // widget.
    she.looks([&] {
        auto& canvas = dynamic_cast<LayoutCanvas&>(*QApplication::focusWidget());
        // From here on both points are in pixels of the canvas and no longer in units of the
        // layout. An empty rectangle at the point is converted, and its corner taken.
        from = canvas.onScreen(fromBand, {from, from}).topLeft();
        to = canvas.onScreen(toBand, {to, to}).topLeft();
        // The button goes down, moves by way of the midpoint and is let go at the target, so the
        // canvas sees a movement under way and not just a jump.
        for (const auto& [type, at] : {std::pair(QEvent::MouseButtonPress, from),
                                       {QEvent::MouseMove, (from + to) / 2},
                                       {QEvent::MouseMove, to},
                                       {QEvent::MouseButtonRelease, to}}) {
            QMouseEvent event(type, at, canvas.mapToGlobal(at), Qt::LeftButton, Qt::LeftButton, {});
            QApplication::sendEvent(&canvas, &event);
        }
    });
}

// The capture must be in place before the keys print, and its text is copied before the reset ends
// it. Clock times are cut out, so that two prints of the same thing compare equal even a minute
// apart.
QString printedBy(Bookkeeper& she, const QString& keys) {
    std::optional<PrintCapture> paper;
    QString text;
    she.looks([&] { paper.emplace(); });
    she.presses(keys).looks([&] { text = paper->last().text(), paper.reset(); });
    return text.remove(QRegularExpression(R"(\d\d:\d\d)"));  // the clock goes on
}

// The price is fixed at 700, so the total tells documents apart on paper: 11 pieces make 7,700 and
// 12 make 8,400. The window stays open after saving.
void buys(Bookkeeper& she, const QString& count) {
    she.enters({"103001", "@MaterialCode", "100001", count, "700", ""}).presses("Ctrl+S");
}

TEST(ReportDesigner, KeysMoveSizeAndRemoveElementsAndUndoThat) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.opens(designer).picture("report-designer-empty").enters({"FormChap1"}).picture("report-designer-fa");
        // Together these keys take the title from 234,0,250,32 to 240,9,248,32: 6 onwards, 9 down
        // and 2 narrower.
        she.presses("Left Ctrl+Left Ctrl+Down Alt+Down Shift+Right");  // the title: on a Persian page left is onwards
        she.presses("PgDown PgDown PgDown Ctrl+PgDown");               // the amount in words goes to the foot
        // Two elements are removed and one removal is undone, so SumFactor is gone in the end and
        // Paid is still there.
        she.presses("PgUp Ctrl+D Ctrl+D Ctrl+Z");
        // Nothing is stored before Ctrl+S, so the old place is still expected here.
        EXPECT_EQ(storedPlace(she, "Title"), "RepTitle 234,0,250,32");
        she.presses("Ctrl+S");
        EXPECT_EQ(storedPlace(she, "Title"), "RepTitle 240,9,248,32");
        EXPECT_EQ(storedPlace(she, "Words"), "RepFooter 0,40,406,22");
        EXPECT_EQ(storedPlace(she, "SumFactor"), "");
        EXPECT_EQ(storedPlace(she, "Paid"), "RepSummary 0,28,406,22");
        // The seventh entry is the distance from the left, which moves Paid from 0 to 12. This
        // time the change is stored by answering Y to the question on leaving.
        she.presses("Enter").enters({"x", "", "", "", "", "", "12"}).presses("Esc").isIn(designer).presses("Esc");
        she.reads("ذخیره").presses("Y");
        EXPECT_EQ(storedPlace(she, "Paid"), "RepSummary 12,28,406,22");
    });
}

TEST(ReportDesigner, TheMouseDragsAndSizesInBothDirectionsOfReading) {
    // The stored places must be equal in both languages, as the layout's units don't depend on the
    // direction of reading.
    for (const int language : {1, 2}) {
        Bookkeeper::works({.language = language}, [&](Bookkeeper& she) {
            she.opens(language == 1 ? designer : "Report designer").enters({"FormChap1"});
            if (language == 2) she.presses("Right Right").picture("report-designer-en");
            // A movement of one unit counts as a click and must not shift the title. The next drag
            // takes its edge at 234 + 250 = 484 to 490, which gives the width 256.
            drags(she, title, {400, 16}, title, {401, 17});               // only a click
            drags(she, title, {484, 16}, title, {490, 16});               // its far edge, up to the next element
            drags(she, summary, {100, 140}, footer, {102, 53});           // into another band, not shifted sideways
            // Buyer is pulled 300 to the right but stops at 478, where its width of 240 ends at
            // 718.
            drags(she, summary, {600, 140}, summary, {900, 140});         // no further than the margin
            she.presses("Ins").types("PPosti").presses("Esc").looks([] {  // from the list of fields
                auto& canvas = dynamic_cast<LayoutCanvas&>(*QApplication::focusWidget());
                // The event carries no data, so the canvas itself has to know which field was
                // picked. The drop at 236,1 is stored as 234,0, pulled to the nearby lines.
                QDropEvent drop(canvas.onScreen(footer, {236, 1, 0, 0}).topLeft(), Qt::CopyAction, nullptr, {}, {});
                // Called through QObject, where event is public.
                static_cast<QObject&>(canvas).event(&drop);
            });
            she.presses("Ctrl+S Esc");
            EXPECT_EQ(storedPlace(she, "PPosti"), "RepFooter 234,0,200,20");
            EXPECT_EQ(storedPlace(she, "Title"), "RepTitle 234,0,256,32");
            EXPECT_EQ(storedPlace(she, "Seller"), "RepFooter 20,40,240,20");
            EXPECT_EQ(storedPlace(she, "Buyer"), "RepSummary 478,130,240,20");
        });
    }
}

TEST(ReportDesigner, OpensFromADocumentAndPreviewsItOnTheUnsavedLayout) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        const QStringList before = rowsOf(she, "FormChap1");
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
        buys(she.opens("فاکتور خرید"), "11");
        buys(she.presses("Ctrl+N"), "12");
        // Ctrl+PgUp goes back to the purchase of 11 pieces, and the designer opened from there
        // must print that one, with the new text that is not saved yet.
        she.presses("Ctrl+PgUp Ctrl+F11").isIn("FormChap1").presses("Ins").enters({"متن", "", "سپاس"});
        const QString page = printedBy(she, "Ctrl+P");
        EXPECT_TRUE(page.contains("سپاس") && page.contains("| 11 |") && !page.contains("| 12 |")) << qPrintable(page);
        she.presses("Esc Esc").reads("ذخیره").presses("N Esc");
        EXPECT_EQ(rowsOf(she, "FormChap1"), before);

        // A new document's window shows the newest one of its own kind.
        she.books(
            "Insert Into Factor (FactorNum,SanadYear,SType,AType) Values (99,1405,6,2) "
            "Insert Into FactorRow (FactorId,FactorNum,SanadYear,SType,AType,MaterialCode,FCount,Price) "
            "Select Max(FactorId),99,1405,6,2,'100001',1,5 From Factor");
        const QString own = printedBy(she.opens("فاکتور خرید").presses("Ctrl+F11").isIn("FormChap1"), "Ctrl+P");
        EXPECT_TRUE(own.contains("| 12 |")) << qPrintable(own);
        she.presses("Esc Esc");
        she.books("Delete From FactorRow Where FactorNum=99 Delete From Factor Where FactorNum=99");

        // Opened without a document, the layout is filled with the latest one: 12 pieces at 700
        // make 8,400.
        const QString last = printedBy(she.opens(designer).enters({"FormChap1"}), "Ctrl+P");
        EXPECT_TRUE(last.contains("8,400") && !last.contains("7,700")) << qPrintable(last);
        EXPECT_TRUE(printedBy(she.presses("Ctrl+F").enters({"ListReport"}), "Ctrl+P").contains("7,500,000"));
        she.presses("Esc");
    });
}

TEST(ReportDesigner, WhoChoosesAnInvoiceChangesItsPaper) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
        // Choosing the form SaleInvoice leads to FormChap1, the layout it prints with. The
        // purchase invoice prints with the same one, so the column of codes removed here is
        // missing there too.
        she.opens("Report designer").enters({"SaleInvoice"}).isIn("FormChap1").presses("PgDown PgDown Right Ctrl+D");
        she.picture("report-designer-invoice").presses("Ctrl+S Esc");
        buys(she.opens("Purchase invoice"), "11");
        const QString page = printedBy(she, "Ctrl+P");
        EXPECT_TRUE(page.contains("Pen") && !page.contains("100001")) << qPrintable(page);
        she.presses("Esc");
    });
}

TEST(ReportDesigner, ANewReportPrintsItsTable) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
        she.opens("Report designer").presses("Ctrl+N").isIn("New").enters({"Prices"}).isIn("Prices");
        // Ctrl+2 turns to the report's own row, whose seventh entry names the table to print, and
        // Ctrl+1 goes back to the elements. Each field is inserted separately and gives one
        // column.
        she.presses("Ctrl+2")
            .enters({"Price list", "", "", "", "", "", "Material"})
            .picture("report-designer-own-row-en");
        she.presses("Ctrl+1 PgDown PgDown Ins").enters({"MaterialName"}).presses("Ins").enters({"M3"});
        she.presses("Ctrl+G").isIn("Page set-up").presses("Down Enter").isIn("Prices").presses("Ctrl+S Esc");
        she.looks([] {
            // The capture lives only within this look, so ShowObject has to print before the look
            // ends.
            const PrintCapture paper;
            ShowObject("Prices");
            EXPECT_TRUE(paper.last().text().contains("Pen | 900")) << qPrintable(paper.last().text());
            EXPECT_EQ(definition("Prices")->object.ByName(u"PaperSize"), "A5");
        });
    });
}

TEST(ReportDesigner, AFileBringsTheLayoutBack) {
    const QTemporaryDir stick;
    const QString file = stick.filePath("invoice.rpt");
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        // The first row is left out of the comparison.
        const auto elements = [&] { return rowsOf(she, "FormChap1").mid(1); };
        const QStringList before = elements();
        she.opens(designer).enters({"FormChap1"}).presses("Ctrl+E").isIn("فایل").presses("Ctrl+A").enters({file});
        // After the export the draft loses an element, and another gets a text with a bar. Saving
        // that works, but the next export is expected to answer with a message naming a|b.
        she.notices("invoice.rpt").isIn(designer).presses("Ctrl+D Enter").types("a|b").presses("Ctrl+S");
        EXPECT_NE(elements(), before);
        she.presses("Ctrl+E").reads("a|b");
        // The import asks before it replaces the layout and then stores it at once: the stored
        // rows are back without Ctrl+S.
        she.presses("Ctrl+I").isIn("").presses("Ctrl+A").enters({file}).reads("بازیابی").presses("Enter").isIn(
            designer);
        EXPECT_EQ(elements(), before);
        EXPECT_TRUE(printedBy(she, "Ctrl+P").contains("فاکتور"));
        she.presses("Esc Esc");
    });
}

TEST(ReportDesigner, NeedsTheRightAndStoresAllOrNothing) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        const QStringList before = rowsOf(she, "FormChap1");
        // The text of 256 characters doesn't fit RowCaption, so saving fails. The removal made
        // just before it must not be stored on its own either.
        she.opens(designer).enters({"FormChap1"}).presses("Ctrl+D Enter").types(QString(256, u'x'));
        she.presses("Ctrl+S").reads("RowCaption");
        EXPECT_EQ(rowsOf(she, "FormChap1"), before);
        she.presses("Esc Esc").reads("ذخیره").presses("N");

        // Without CanEdit the layout still opens and can be changed on screen, but saving and
        // importing are refused. Without CanView even opening it from a document is refused.
        // Message 13 is compared with its line breaks reduced to blanks.
        changesCatalog(she, "Update UserRules Set CanEdit=0 Where ObjectID=5006");
        she.opens(designer).enters({"FormChap1"}).presses("Ctrl+D Ctrl+S").reads(messageText(13).simplified());
        she.presses("Ctrl+I").reads(messageText(13).simplified()).presses("Esc").reads("ذخیره").presses("N");
        EXPECT_EQ(rowsOf(she, "FormChap1"), before);
        changesCatalog(she, "Update UserRules Set CanView=0 Where ObjectID=5006");
        she.opens("فاکتور فروش").presses("Ctrl+F11").reads(messageText(13).simplified()).presses("Esc Esc");
    });
}

TEST(ReportDesigner, NamesTheFormsThatPrintWithALayoutBeforeItIsDeletedOrRenamed) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        const QStringList before = rowsOf(she, "TransferPaper");
        // Enter takes the answer offered first, which must leave the layout in place. Renaming it
        // brings the same warning, and N leaves the stored rows as they were.
        she.opens("Report designer").enters({"TransferPaper"}).presses("Ctrl+Shift+D");
        she.reads("StockTransfer").picture("report-designer-used-en").presses("Enter").isIn("TransferPaper");
        she.presses("Ctrl+2").enters({"", "", "", "Other"}).presses("Ctrl+S").reads("StockTransfer").presses("N");
        EXPECT_EQ(rowsOf(she, "TransferPaper"), before);
        // Deleting takes two questions, the one that names the form and a second one. Only after
        // both is no row left.
        she.presses("Ctrl+Shift+D").reads("StockTransfer").presses("Y").isIn("").presses("Y Esc");
        EXPECT_EQ(rowsOf(she, "TransferPaper"), QStringList());
    });
}

TEST(ReportDesigner, AListPrintsItsChangedColumnsAtOnceAndNextTime) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode,SubjectType) Values ('301002','Maker','301',2)");
        // The purchase gives 301002 a balance, without which the list would have no line for it to
        // print.
        she.opens("فاکتور خرید").enters({"301002", "@MaterialCode", "100001", "11", "700", ""}).presses("Ctrl+S");
        she.presses("Esc").opens("مانده اشخاص").picture("report-list-button");
        const QString before = printedBy(she, "Ctrl+P");
        she.looks([] {
            for (QToolButton* button : topWindow().findChildren<QToolButton*>()) {
                // The click is queued because it brings up a question, and looks has to return
                // before keys can answer that.
                if (button->toolTip() == "ستون‌های چاپ")
                    QMetaObject::invokeMethod(button, "click", Qt::QueuedConnection);
            }
        });
        // The code column goes one place down, behind the name, and gets the width 55 and a new
        // heading. Space then switches off the mobile number after it, so code, name, mobile,
        // debit becomes name, code, debit.
        she.reads("حساس").presses("Enter").isIn(designer).presses("Ctrl+Down Enter").enters({"55", "شناسه"});
        // Printed before saving, to compare the draft with the list's own paper afterwards.
        const QString draft = printedBy(she.presses("Esc Down Space").picture("report-columns-fa"), "Ctrl+P");
        she.presses("Ctrl+S Esc").isIn("مانده اشخاص");
        const QString after = printedBy(she, "Ctrl+P");
        EXPECT_TRUE(before.contains("کد حساب | نام حساب | موبایل | بدهکار")) << qPrintable(before);
        EXPECT_TRUE(after.contains("نام حساب | شناسه | بدهکار") && after.contains("301002")) << qPrintable(after);
        static const QRegularExpression year("سال مالی: [^|]*\\| ");  // of the list's rows, which a draft doesn't name
        // The year is removed from a copy, since the full text is needed again to check that the
        // reopened list prints the same.
        EXPECT_EQ(draft, QString(after).remove(year));
        EXPECT_EQ(printedBy(she.presses("Esc").opens("مانده اشخاص"), "Ctrl+P"), after);
        she.presses("Esc");
    });
    // Nothing is entered in this run, and the designer's page for StockValue must then show sample
    // text.
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.opens("Report designer").enters({"StockValue"}).picture("report-columns-en");
        EXPECT_TRUE(printedBy(she, "Ctrl+P").contains("Sample"));
        she.presses("Esc");
    });
}

}  // namespace
