#include "Paper.h"
#include "catalog/Definition.h"
#include "reports/Printing.h"
#include "reports/windows/PreviewWindow.h"
#include "session/SettingsFile.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"

#include <QComboBox>
#include <QFileDialog>
#include <QPrintDialog>
#include <QPrinter>

// The real windows: nothing captures here.
class Preview : public testing::Test, public OpenCompany {
protected:
    void SetUp() override {
        installLook();
        if (grid.columnCount() == 0) grid.addColumn();
        grid.addColumn().Title = "نام";
        grid.columnsChanged();
        grid.setRowCount(101);
        for (int row = 1; row <= 100; ++row) grid.setCell(1, row, row == 50 ? "علی‌رضا 12" : "کالا");
    }
    void preview() { frmReports().ShowReport({.ReportTitle = "فهرست", .MaGrid = &grid}); }
    static int pageOf(QWidget& window) { return dynamic_cast<PreviewWindow&>(window).shownPage(); }

    GridTable grid{TableKind::RecordGrid};
    ModalAnswers answers;
};

TEST_F(Preview, TurnsPagesFindsAndClosesWithoutCounting) {
    answers.then("preview", [](QWidget& window) {
        typeKey(Qt::Key_End);
        EXPECT_EQ(pageOf(window), 2);
        typeKey(Qt::Key_PageUp);
        EXPECT_EQ(pageOf(window), 1);
        typeKey(Qt::Key_Home);
        typeKey(Qt::Key_F, Qt::ControlModifier);
        typeText("علي رضا ۱۲");
        typeKey(Qt::Key_Return);
        EXPECT_EQ(pageOf(window), 1);
        savePicture(&window, "print-preview");
        typeKey(Qt::Key_Escape);
    });
    preview();
    EXPECT_EQ(printState().PrintCounter, 0);
}

// Older versions kept "whole page" whenever a preview was closed.
TEST_F(Preview, OpensLegiblyUntilSomebodyChoosesOtherwise) {
    setSetting("Preview", "Zoom", "0");
    const auto sees = [&](const QString& zoom, Qt::Key then = Qt::Key_Home) {
        answers.then("zoom", [=](QWidget& window) {
            EXPECT_EQ(window.findChild<QComboBox*>()->currentText(), zoom);
            typeKey(then);
            typeKey(Qt::Key_Escape);
        });
        preview();
    };
    sees("عرض صفحه");  // this screen is narrower than the paper
    sees("عرض صفحه", Qt::Key_Plus);
    sees("100%");
}

TEST_F(Preview, StandsOverTheWindowThatOpensIt) {  // which may stay on top of all others
    QWidget form;
    activate(&form);
    answers.then("preview", [&](QWidget& window) {
        EXPECT_EQ(window.parentWidget(), &form);
        window.close();
    });
    preview();
}

TEST_F(Preview, PrintingFromItCounts) {
    const QString file = data.folder() + "/printed.pdf";
    answers.then("preview", [](QWidget&) { typeKey(Qt::Key_P, Qt::ControlModifier); });
    answers.then("printer", [&](QWidget& window) {
        auto& dialog = dynamic_cast<QPrintDialog&>(window);
        dialog.printer()->setOutputFileName(file);
        dialog.printer()->setFromTo(2, 3);
        dialog.QDialog::done(QDialog::Accepted);
    });
    preview();
    EXPECT_EQ(printState().PrintCounter, 1);
    QFile printed(file);
    ASSERT_TRUE(printed.open(QIODevice::ReadOnly));
    EXPECT_EQ(printed.readAll().count("/Type /Page\n"), 2);
}

TEST_F(Preview, SavesAsPdf) {
    answers.then("preview", [&](QWidget& window) {
        typeKey(Qt::Key_S, Qt::ControlModifier);
        window.close();
    });
    answers.then("file", [&](QWidget&) {
        typeText(data.folder() + "/list");
        typeKey(Qt::Key_Return);
    });
    preview();
    EXPECT_GT(QFileInfo(data.folder() + "/list.pdf").size(), 1000);
    EXPECT_EQ(printState().PrintCounter, 0);
}

TEST_F(Preview, PageSetupIsKeptWithTheReport) {
    ReportPage page;
    EXPECT_FALSE(TFrmPrinterOption::ShowForm(page, 0));
    answers.then("page set-up", [](QWidget& window) {
        typeKey(Qt::Key_Down);
        typeKey(Qt::Key_Tab);
        typeKey(Qt::Key_Down);
        savePicture(&window, "print-page-setup");
        typeKey(Qt::Key_Return);
    });
    ASSERT_TRUE(TFrmPrinterOption::ShowForm(page, 2467));
    EXPECT_EQ(page.paperSize, "A5");
    EXPECT_TRUE(page.landscape);
    PrintCapture paper;
    frmReports().ShowReport({.BaseReportName = "FormChap1"});
    EXPECT_EQ((paper.last().pages->page(0).size / dotsPerMillimetre).toSize(), QSize(210, 148));
}
