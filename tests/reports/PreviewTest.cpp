/*
 * Drives the real preview, file and page set-up windows with typed keys and checks what they show,
 * save or remember. A test first queues a handler for each window it expects with answers.then,
 * and only then makes the call that opens the window. Choices that must outlast a window are
 * checked by opening it again, by looking at the file written, or by printing once more. The print
 * counter must stay at 0 where a test merely previews or saves.
 */
#include "Paper.h"
#include "catalog/Definition.h"
#include "reports/Printing.h"
#include "reports/windows/PreviewWindow.h"
#include "session/SettingsFile.h"
#include "support/ModalAnswers.h"
#include "support/SerialPeer.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"

#include <QComboBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QListView>

// The real windows: nothing captures here.
class Preview : public testing::Test, public OpenCompany {
protected:
    void SetUp() override {
        installLook();
        if (grid.columnCount() == 0) grid.addColumn();
        grid.addColumn().Title = "نام";
        grid.columnsChanged();
        grid.setRowCount(101);
        // Row 50 alone differs, which gives the search exactly one place to find.
        for (int row = 1; row <= 100; ++row) grid.setCell(1, row, row == 50 ? "علی‌رضا 12" : "کالا");
    }
    void preview(const QString& title = "فهرست") { frmReports().ShowReport({.ReportTitle = title, .MaGrid = &grid}); }
    // The cast to a reference throws if the window is not a PreviewWindow. Pages count from 0.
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
        // The search differs from the cell in three ways and must still find it: an Arabic yeh, a
        // space where the cell has a zero-width non-joiner, and Persian digits. Home went back to
        // page 0, so arriving at page 1 proves the hit.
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
    // The zoom is read before the key is typed, so a key shows its effect in the next call: Plus
    // in the second preview leads to 100% in the third.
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
    // The preview takes its parent from the active window, so the form has to be active before the
    // report is shown.
    activate(&form);
    answers.then("preview", [&](QWidget& window) {
        EXPECT_EQ(window.parentWidget(), &form);
        window.close();
    });
    preview();
}

// Also where there is no printer. A name with another ending, such as that of a database, gets the right one behind it.
TEST_F(Preview, SavesAsPdfAndAsNothingElse) {
    for (const auto& [key, typed, saved] :
         {std::tuple{Qt::Key_S, "/list", "/list.pdf"}, {Qt::Key_P, "/new.mdf", "/new.mdf.pdf"}}) {
        answers.then("preview", [&, key = key](QWidget& window) {
            typeKey(key, Qt::ControlModifier);
            window.close();
        });
        // The key typed in the preview leads to the file window, so this answer must be waiting
        // before preview() runs.
        answers.then("file", [&, typed = typed](QWidget&) {
            typeText(data.folder() + typed);
            typeKey(Qt::Key_Return);
        });
        preview();
        // The size shows that a document was written and not just an empty file created.
        EXPECT_GT(QFileInfo(data.folder() + saved).size(), 1000) << saved;
    }
    EXPECT_FALSE(QFile::exists(data.folder() + "/new.mdf"));
    EXPECT_EQ(printState().PrintCounter, 0);
}

TEST_F(Preview, AFileCanHaveTheNameThatItIsOffered) {
    setSetting("Preview", "PdfFolder", data.folder());
    answers.then("preview", [](QWidget& window) {
        typeKey(Qt::Key_S, Qt::ControlModifier);
        window.close();
    });
    answers.then("file", [](QWidget&) { typeKey(Qt::Key_Return); });
    // The title holds characters that a file name can't carry or shouldn't, and it is too long:
    // the repeated part takes 27 bytes in UTF-8, and 12 times that is 324, above the 255 that
    // usual Linux file systems allow. The slash becomes a dash, and so do the colon and tab
    // together.
    preview("بدهی/طلب:\t" + QString("از همه مشتریان ").repeated(12));
    EXPECT_EQ(QDir(data.folder()).entryList({"بدهی-طلب-از*.pdf"}).size(), 1);
}

TEST_F(Preview, NoFileIsRenamedWhereOneIsChosen) {
    QFile kept(data.folder() + "/books.pdf");
    ASSERT_TRUE(kept.open(QIODevice::WriteOnly));
    setSetting("Preview", "PdfFolder", data.folder());
    answers.then("preview", [&](QWidget& window) {
        typeKey(Qt::Key_S, Qt::ControlModifier);
        window.close();
    });
    answers.then("file", [&](QWidget& window) {
        auto* files = window.findChild<QListView*>("listView");
        // The file list is filled in the background, so the test waits for books.pdf before it
        // selects the first entry.
        ASSERT_TRUE(eventually([&] { return files->model()->rowCount(files->rootIndex()) > 0; }));
        files->setFocus();
        files->setCurrentIndex(files->model()->index(0, 0, files->rootIndex()));
        typeKey(Qt::Key_F2);
        // Renaming would open a line edit inside the list; none may appear after F2.
        EXPECT_FALSE(files->findChild<QLineEdit*>());
        window.close();
    });
    preview();
}

TEST_F(Preview, PageSetupIsKeptWithTheReport) {
    session().CurrentUserSupervisor = 1;
    ReportPage page;
    // Id 0 stands for no stored report here: the form gives false, and no answer is queued for a
    // window.
    EXPECT_FALSE(TFrmPrinterOption::ShowForm(page, 0));
    answers.then("page set-up", [](QWidget& window) {
        typeKey(Qt::Key_Down);
        typeKey(Qt::Key_Tab);
        typeKey(Qt::Key_Down);
        savePicture(&window, "print-page-setup");
        typeKey(Qt::Key_Return);
    });
    // 2467 is the id of FormChap1, the report printed below to see whether the choice was stored.
    ASSERT_TRUE(TFrmPrinterOption::ShowForm(page, 2467));
    EXPECT_EQ(page.paperSize, "A5");
    EXPECT_TRUE(page.landscape);
    // Capturing starts only now, after the real window has done its part.
    PrintCapture paper;
    frmReports().ShowReport({.BaseReportName = "FormChap1"});
    // A5 lying on its side is 210 by 148 millimetres. The request names no paper, so the size must
    // come from the stored set-up.
    EXPECT_EQ((paper.last().pages->page(0).size / dotsPerMillimetre).toSize(), QSize(210, 148));
}
