// The ways in which a document window opens, which a case can't tell.
#include "actions/engines/messages/SharedPhrases.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/editors/ZyMultiEdit.h"
#include "forms/document/DocumentWindow.h"
#include "pickers/PickList.h"
#include "session/Services.h"
#include "shell/window/MainWindow.h"
#include "support/ModalAnswers.h"
#include "support/WholeProgram.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <gtest/gtest.h>
#include <QAction>
#include <QCheckBox>
#include <QClipboard>
#include <QDeadlineTimer>
#include <QToolButton>
#include <QWindow>

namespace {

constexpr int saleInvoice = 5101, stockReceipt = 5105;

// Opens documents in the whole program. A modal window holds up the call that opens it until it is
// closed, so each test first queues in windows what is to happen inside, and the last line sets it
// off. A handler that opens another window is answered by the next one in the queue. Floating
// windows return at once and are handled in the test's own body.
class DocumentWindowTest : public testing::Test {
protected:
    DocumentWindowTest() { program.openCompany(); }

    // Throws if the window is of another kind, so a handler that meets the wrong window doesn't go
    // on with it.
    static DocumentWindow& documentIn(QWidget& window) { return dynamic_cast<DocumentWindow&>(window); }
    static void run(const char* statement) { companyQuery().RunSQL(statement); }

    WholeProgram program;
    ModalAnswers windows;
};

TEST_F(DocumentWindowTest, AVoucherLineOpensItsDocumentAlsoUnderTheRelatedKind) {
    // The document is stored under AType 22, while the voucher line below asks for 23. It must be
    // found under the related kind and opened for editing, and opening alone mustn't make it count
    // as changed.
    run("Insert Into Factor (SanadYear,SType,AType,VType,FactorNum,FactorNote) Values (1405,1,22,0,4,'found')");
    windows.then("the document", [](QWidget& window) {
        EXPECT_EQ(documentIn(window).FormInfo.GetValue(u"Master.FactorNote"), "found");
        EXPECT_EQ(documentIn(window).state().FactorMode, FmEditMode);
        EXPECT_FALSE(documentIn(window).hasUnsavedWork());
        window.close();
    });
    services().documents->ShowFromSanad({.ObjectId = stockReceipt, .AType = 23, .SType = 1, .MadrakNo = "4"});
}

TEST_F(DocumentWindowTest, OpenedFromItsVoucherADocumentShowsTheBalanceOfItsAccount) {
    run("Insert Into Factor (SanadYear,SType,AType,VType,FactorNum,SubjectCode,SanadNum) Values (1405,1,9,0,4,'103001',1)");
    run("Insert Into Documents (SanadYear,SanadNum,SubjectCode,Bedehkar,Bestankar) Values (1405,1,'103001',1500,0)");
    windows.then("the invoice", [](QWidget& window) {
        activate(&window);
        EXPECT_EQ(documentIn(window).FormInfo.GetValue(u"Master.MondehPos"), "1,500");
        // The balance, 1,500 debit less 0 credit, is only filled in for show. If it counted as a
        // change, closing the window would ask about saving.
        EXPECT_FALSE(documentIn(window).hasUnsavedWork());
        window.close();
    });
    services().documents->ShowFromSanad({.ObjectId = saleInvoice, .AType = 9, .SType = 1, .MadrakNo = "4"});
}

TEST_F(DocumentWindowTest, TheSecondOptionReplacesKindsAndTheUpperWindowIsOnShow) {
    windows.then("the first", [](QWidget& window) {
        const TFormInfo& form = documentIn(window).FormInfo;
        // In "23,,5" the parts are AType, SType and VType. The empty middle part leaves SType at
        // 1.
        EXPECT_EQ((QList{form.AType, form.SType, form.VType}), (QList{23, 1, 5}));
        // Opened from within the first handler, so the second window lies above the first. When
        // this call returns, the second is closed and the first must be the one on show again.
        ShowObject(stockReceipt, {}, "23,1");
        EXPECT_EQ(services().documents->onShow(), form.Grid);
        window.close();
    });
    windows.then("the second", [](QWidget& window) {
        // "23,1" has no third part, and the window comes up with AType 122 instead of 23.
        EXPECT_EQ(documentIn(window).FormInfo.AType, 122);
        EXPECT_EQ(services().documents->onShow(), documentIn(window).FormInfo.Grid);
        window.close();
    });
    ShowObject(stockReceipt, {}, "23,,5");
    EXPECT_EQ(services().documents->onShow(), nullptr);
}

// The count 5 is exported, changed to 9 and read back as 5, which proves that the value came from
// the file. The windows answer in the order of the queue: the columns and the place during the
// export, the files and the rows during the import.
TEST_F(DocumentWindowTest, WhatTheExportOfAllColumnsWritesTheImportReads) {
    run("Insert Into Material (MaterialCode,MaterialName,ParentCode) Values ('200001','tea','20')");
    windows.then("the invoice", [](QWidget& window) {
        GridTable& rows = documentIn(window).grid().table();
        rows.SetByField(u"MaterialCode", 1, "200001");
        rows.SetByField(u"FCount", 1, "5");
        for (QToolButton* tool : window.findChildren<QToolButton*>())
            if (tool->toolTip() == phrases::exportToSheet.text()) tool->click();
        rows.SetByField(u"FCount", 1, "9");
        documentIn(window).runEvent({"ImportExcelNew"});
        EXPECT_EQ(rows.GetByField(u"FCount", 1), "5");
        // Without this, closing would bring up the question about unsaved work, for which the
        // queue has no answer.
        documentIn(window).markSaved();
        window.close();
    });
    windows.then("the columns", [](QWidget& window) {
        const QList<QCheckBox*> boxes = window.findChildren<QCheckBox*>();
        const auto* list = dynamic_cast<PickList*>(window.focusWidget());
        ASSERT_TRUE(list && boxes.size() == 2);
        boxes[0]->click();  // all
        boxes[1]->click();  // those on show
        // After both boxes are clicked, the ticks cover the columns on the screen but one. The
        // next click on the first box chooses all again, and that is what the export uses.
        EXPECT_EQ(list->tickedValues().size(), DocumentWindow::topmost()->grid().table().screenColumns().size() - 1);
        boxes[0]->click();
        typeKey(Qt::Key_Return, Qt::ControlModifier);
    });
    windows.then("where it is", [](QWidget&) { typeKey(Qt::Key_Return); });
    windows.then("the files", [](QWidget&) {
        typeText("Excel0001.xls");
        typeKey(Qt::Key_Return);
    });
    windows.then("the rows", [](QWidget&) { typeKey(Qt::Key_Return); });
    ShowObject("PurchaseInvoice");
}

// It would block the floating one from below, unseen.
TEST_F(DocumentWindowTest, AModalWindowOpensAboveAFloatingOne) {
    ShowObject("StockReceipt", "FactorFNormal");
    DocumentWindow* floating = DocumentWindow::topmost();
    // The box belongs to the window that is active, so the main window comes first; the floating
    // document would otherwise be the one to own it.
    activate(program.opening().window());
    windows.then("a box of the main window", [&](QWidget& box) {
        EXPECT_TRUE(box.windowHandle()->flags().testFlag(Qt::WindowStaysOnTopHint));
        EXPECT_EQ(box.windowHandle()->transientParent(), nullptr);  // it would be minimised with a parent
        box.close();
    });
    ShowInfoBox("x");
    floating->close();
    // A closed floating window is deleted by a posted event. It is carried out here, while the
    // program still exists.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

TEST_F(DocumentWindowTest, AFloatingWindowStaysAndRepeatsItsTimersStep) {
    ShowObject("StockReceipt", "FactorFNormal");
    DocumentWindow* window = DocumentWindow::topmost();
    ASSERT_TRUE(window && !window->isModal());
    window->runEvent({"Timer", "5,FactorMode"});
    // Overwrites what the step may already have written. The value 1 can then come only from a
    // later run of the timer, for which the loop waits five seconds at most.
    window->FormInfo.SetValue("Variable.VFactorMode", "x");
    const auto mode = [&] { return window->FormInfo.GetValue(u"Variable.VFactorMode"); };
    for (const QDeadlineTimer limit(5000); mode() == u"x" && !limit.hasExpired();) QCoreApplication::processEvents();
    EXPECT_EQ(mode(), "1");
    window->close();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

TEST_F(DocumentWindowTest, ATimerWaitsWhileAFieldIsTyped) {
    windows.then("the document", [](QWidget& window) {
        DocumentWindow& document = documentIn(window);
        activate(&window);
        document.runEvent({"Timer", "1,FactorMode"});
        document.focusField("FactorNote");
        for (const char* letter : {"a", "b", "c"}) {
            typeText(letter);
            // Lets events run for 20 ms after each letter, so the timer has its chance to fire in
            // the middle of the typing. If its step came through, letters could be lost or the
            // field left.
            for (const QDeadlineTimer pause(20); !pause.hasExpired();) QCoreApplication::processEvents();
        }
        EXPECT_EQ(document.FormInfo.GetValue(u"Master.FactorNote"), "abc");
        document.markSaved();
        window.close();
    });
    ShowObject(stockReceipt);
}

TEST_F(DocumentWindowTest, AFieldsButtonEndsTheTypingOfACell) {
    windows.then("the document", [](QWidget& window) {
        DocumentWindow& document = documentIn(window);
        document.focusCell("FC3", 1);
        typeText("note");
        for (TZyMultiEdit* field : window.findChildren<TZyMultiEdit*>())
            if (field->column().FieldName == u"SubjectCode") field->RunButtonColumn();
        EXPECT_FALSE(document.grid().isEditing());  // or Enter and Esc would go on belonging to that cell
        EXPECT_EQ(document.grid().table().GetByField(u"FC3", 1), "note");
        // The typed note is still unsaved, so closing asks, and the third handler answers with Y.
        // The second one closes the accounts that the field's button opens.
        window.close();
    });
    windows.then("the accounts", [](QWidget& window) { window.close(); });
    windows.then("not saved", [](QWidget&) { typeKey(Qt::Key_Y); });
    ShowObject(stockReceipt);
}

TEST_F(DocumentWindowTest, WhatIsTypedWhileAListIsPastedTakesNoneOfItsRows) {
    run("Insert Into Material (MaterialCode,MaterialName,ParentCode,M3) Values ('100001','tea','10',5),('100002','milk','10',7),"
        "('100003','bread','10',9)");
    windows.then("the receipt", [](QWidget& window) {
        DocumentWindow& document = documentIn(window);
        activate(&window);
        document.focusField("FactorNote");
        typeKey(Qt::Key_End);
        document.focusCell("MaterialCode", 1);
        QGuiApplication::clipboard()->setText("100001\n100002");
        const auto strike = [](int key, Qt::KeyboardModifiers modifiers, const QString& text) {
            QKeyEvent press(QEvent::KeyPress, key, modifiers, text);  // the program comes to nothing else in between
            QApplication::sendEvent(QApplication::focusWidget(), &press);
        };
        // The paste and the first digit are sent with no event handled in between, so the 1
        // arrives before the paste has had time to finish. The rows must still be 100001 and
        // 100002 from the list and the typed 100003 below them.
        strike(Qt::Key_V, Qt::ControlModifier, {});
        strike(Qt::Key_1, {}, "1");
        typeText("00003");
        typeKey(Qt::Key_Return);
        const GridTable& rows = document.grid().table();
        for (int row = 1; row <= 3; ++row)
            EXPECT_EQ(rows.GetByField(u"MaterialCode", row), QStringLiteral("10000%1").arg(row));
        document.markSaved();
        window.close();
    });
    ShowObject(stockReceipt);
}

TEST_F(DocumentWindowTest, TheBooksStayOpenUnderAFloatingDocumentThatIsKept) {
    ShowObject("StockReceipt", "FactorFNormal");
    DocumentWindow* window = DocumentWindow::topmost();
    ASSERT_TRUE(window);
    window->FormInfo.SetValue("Master.FactorNote", "unsaved");
    // Esc at the question keeps the document. Closing the database must then be called off as a
    // whole: the books stay open, and the same window is still the topmost.
    windows.then("the question", [](QWidget&) { typeKey(Qt::Key_Escape); });
    program.opening().window()->CloseDataBase();
    EXPECT_TRUE(DmHesab().isOpen());
    ASSERT_EQ(DocumentWindow::topmost(), window);

    window->markSaved();
    // Now there is nothing to ask about, so closing the database takes the floating window along.
    program.opening().window()->CloseDataBase();
    EXPECT_FALSE(DmHesab().isOpen());
    EXPECT_EQ(DocumentWindow::topmost(), nullptr);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

TEST_F(DocumentWindowTest, TheStartMenuDoesNotTakeTheBooksFromUnderADocument) {
    windows.then("the document", [this](QWidget& window) {
        constexpr int changeCompany = 6701;
        // The menu entry is found by its number and triggered directly, as the modal document
        // keeps the mouse and keyboard from the menu. The program must answer with the box that
        // the second handler confirms, and leave the books open.
        for (QAction* entry : program.opening().window()->findChildren<QAction*>())
            if (entry->data() == changeCompany) entry->trigger();
        EXPECT_TRUE(DmHesab().isOpen());
        window.close();
    });
    windows.then("close it first", [](QWidget&) { typeKey(Qt::Key_Return); });
    ShowObject(stockReceipt);
}

TEST_F(DocumentWindowTest, OverAModalWindowNoneFloats) {
    windows.then("the first", [](QWidget& window) {
        // FactorFNormal asks for a floating window, but that one couldn't be used above a modal
        // one. It opens modal instead: the second handler closes it, and only then does this call
        // return.
        ShowObject("StockReceipt", "FactorFNormal");
        window.close();
    });
    windows.then("the second", [](QWidget& window) { window.close(); });
    ShowObject(stockReceipt);
    EXPECT_EQ(DocumentWindow::topmost(), nullptr);
}

TEST_F(DocumentWindowTest, ADocumentStaysHeldUntilItsLastWindowCloses) {
    run("Insert Into Factor (SanadYear,SType,AType,VType,FactorNum,UserLock) Values (1405,1,122,0,4,0)");
    DmLocal().OptionList.SetByName(u"SoftwareKind", "NetWork");
    const DocumentToShow receipt{.ObjectId = stockReceipt, .AType = 122, .SType = 1, .MadrakNo = "4"};
    const auto holder = [] { return companyQuery().ExecSQLScaler("Select UserLock From Factor", "UserLock").toInt(); };
    windows.then("the first", [&](QWidget& window) {
        // The same document is opened a second time from within its first window. Closing the
        // inner window mustn't release UserLock, which still holds the owner's number; it falls to
        // 0 only when the outer one is closed too.
        services().documents->ShowFromSanad(receipt);
        EXPECT_EQ(holder(), WholeProgram::owner);
        window.close();
    });
    windows.then("the second", [](QWidget& window) { window.close(); });
    services().documents->ShowFromSanad(receipt);
    EXPECT_EQ(holder(), 0);
}

// A refused save leaves it open and moves the keyboard to the field that is wrong.
TEST_F(DocumentWindowTest, ACellThatIsStillOpenTakesNoKeysFromAButton) {
    windows.then("the sale", [](QWidget& window) {
        // The button has the keyboard while the cells' editor is open. Esc must therefore close
        // the window instead of ending the editing of a cell.
        activate(window.findChild<QToolButton*>());
        const auto cells = window.findChildren<QAbstractScrollArea*>();
        for (QAbstractScrollArea* grid : cells)
            if (auto* rows = dynamic_cast<TZyStringGrid*>(grid)) rows->showEditor();
        typeKey(Qt::Key_Escape);
        EXPECT_FALSE(window.isVisible());
        // If Esc didn't close the window, this does, so that a failure is reported and ShowObject
        // still returns.
        window.close();
    });
    ShowObject("SaleInvoice");
}

}  // namespace
