/*
 * Works the windows that open from a cell or a record as a user would, with keys, pasted pictures
 * and dropped files, and checks what comes back into the cells. These windows block, so a test
 * first queues its moves with answers.then and then makes the call that opens the window; the
 * moves run while it is open and have to end by closing it. Details holds the table, the picture
 * and that queue, and RecordWindow adds the lines of a record. The scanner's test needs no window
 * and puts a shell script in the place of the tool.
 */
#include "dialogs/MessageWindow.h"
#include "dialogs/details/AttachmentWindow.h"
#include "dialogs/details/CellDetails.h"
#include "dialogs/details/CountQuestions.h"
#include "dialogs/details/GetRow.h"
#include "dialogs/details/PurchasePrices.h"
#include "dialogs/pictures/Attachments.h"
#include "dialogs/pictures/ImageSources.h"
#include "dialogs/pictures/PictureWindows.h"
#include "support/FakeServices.h"
#include "support/ModalAnswers.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "support/SerialPeer.h"
#include "support/Widgets.h"
#include "toolkit/grids/CellPainter.h"
#include "toolkit/grids/ZyRStringGrid.h"
#include "toolkit/look/Theme.h"

#include <QClipboard>
#include <QDeadlineTimer>
#include <QDropEvent>
#include <QGuiApplication>
#include <QMimeData>
#include <QPainter>
#include <QPdfWriter>
#include <QScopeGuard>
#include <QScopedValueRollback>

#include <gmock/gmock.h>

namespace {

struct Details : testing::Test, OpenCompany {
    Details() {
        installLook();
        installDetailEditors();
        // A bare column 0 comes first, so the columns of add count from 1. Their values stand in
        // row 1.
        table.addColumn();
        table.setRowCount(2);
        picture.fill(Qt::darkCyan);
    }
    // Tests go on using the reference after they have added further columns, so the table has to
    // leave its columns where they are.
    TZyColumn& add(TVelmoraEditorType type, const QString& value) {
        TZyColumn& column = table.addColumn();
        column.FieldName = "Field" + QString::number(column.index());
        column.Title = "پیوست";
        column.ColumnType = type;
        column.setValueRow(1, value);
        return column;
    }
    void paste() {
        QGuiApplication::clipboard()->setImage(picture);
        typeKey(Qt::Key_V, Qt::ControlModifier);
    }
    static void drop(QWidget& window, const QString& file) {
        QMimeData data;
        data.setUrls({QUrl::fromLocalFile(file)});
        QDragEnterEvent enter({50, 90}, Qt::CopyAction, &data, Qt::LeftButton, {});
        QDropEvent fall({50, 90}, Qt::CopyAction, &data, Qt::LeftButton, {});
        // A drag has to enter the window before it can fall there. sendEvent returns when the
        // event is handled, so data may live on the stack.
        QCoreApplication::sendEvent(&window, &enter);
        QCoreApplication::sendEvent(&window, &fall);
    }
    // The cast is unchecked: the window has to be a DialogFrame. An empty text means that nothing
    // was refused.
    static QString refusal(QWidget& window) { return static_cast<DialogFrame&>(window).refusal(); }

    GridTable table{TableKind::RecordGrid};
    QImage picture{300, 200, QImage::Format_RGB32};
    QTemporaryDir desk;
    ModalAnswers answers;
};

TEST_F(Details, EveryEditorAnswersTheOldTextWhenCancelled) {
    add(EtImage, "D:\\gone.jpg");
    add(EtMultiMedia, "a.mp4");
    add(EtCurency, "1500");
    add(EtDate, "1404/02/03");
    add(EtText, "one\ntwo");
    add(EtText, "b").PickList = QStringList{"a", "b"};
    // Column 0 is the bare one. EtText comes twice, with a PickList and without, since the two are
    // edited in different ways.
    for (int index = 1; index < table.columnCount(); ++index) {
        const QString before = table.cell(index, 1);
        answers.then("editor", [](QWidget&) { typeKey(Qt::Key_Escape); });
        EXPECT_EQ(TFrmDetail::ShowDetail(table.column(index), index, 1), before);
    }
    EXPECT_FALSE(table.Modify);
}

TEST_F(Details, AmountListAndLongTextGoIntoTheCell) {
    answers.then("amount", [](QWidget&) {
        // Replaces the old amount instead of following it: the cell gets 750 and not 1750.
        typeText("750");
        typeKey(Qt::Key_Return);
    });
    EXPECT_EQ(TFrmDetail::ShowDetail(add(EtCurency, "1"), 1, 1), "750");

    TZyColumn& list = add(EtText, "a");
    list.PickList = QStringList{"a", "b"};
    answers.then("list", [](QWidget&) {
        typeKey(Qt::Key_Down);
        typeKey(Qt::Key_Return);
    });
    TFrmDetail::ShowDetail(list, 2, 1);
    EXPECT_EQ(table.cell(2, 1), "b");

    TZyColumn& text = add(EtText, "ab");
    // "ab" and "cd" make four letters where three are allowed, so the first Ctrl+Return is refused
    // and the window stays. Backspace leaves "abc", which fits.
    text.MaxLength = 3;
    answers.then("text", [](QWidget& window) {
        typeText("cd");
        typeKey(Qt::Key_Return, Qt::ControlModifier);
        EXPECT_NE(refusal(window), "");
        typeKey(Qt::Key_Backspace);
        typeKey(Qt::Key_Return, Qt::ControlModifier);
    });
    EXPECT_EQ(TFrmDetail::ShowDetail(text, 3, 1), "abc");
}

TEST_F(Details, PurchasePricesGoDownTheColumnAndNoneMayBeMissing) {
    TZyQuery goods(&books.connection());
    goods.ExecSQL(
        "Select '77' As MaterialCode,N'خودکار آبی' As MaterialName,'1405/01/03' As FactorDate,2.5 As T1,"
        "N'عدد' As M1,25000 As FF1,0 As KK1 Union All Select '78',N'دفتر','1405/01/04',4,N'جلد',90000,0");
    answers.then("prices", [](QWidget& window) {
        typeText("5");
        typeKey(Qt::Key_D, Qt::ControlModifier);
        typeKey(Qt::Key_Escape);
        // Esc hasn't closed the window but given a reason, so the keys below still go to it.
        EXPECT_NE(refusal(window), "");
        typeText("1200");
        typeKey(Qt::Key_Return);
        savePicture(&window, "purchase-prices");
        // Persian digits are taken as well and come back as 700.
        typeText("۷۰۰");
        typeKey(Qt::Key_S, Qt::ControlModifier);
    });
    const auto prices = askPurchasePrices(goods);
    ASSERT_EQ(prices.size(), 2u);
    EXPECT_EQ(prices[0].price.text(), "1200");
    EXPECT_EQ(prices[1].price.text(), "700");
}

// The window comes behind Ctrl+S, while the next count is being typed.
TEST_F(Details, WhoeverTypesOnAnswersNothingAboutHisCounts) {
    const QScopedValueRollback pause(MessageWindow::typingPauseMs, 100);
    std::vector<CountQuestion> rows{{"100001", "کابل", Amount(-20), {}, {}},
                                    {"100002", "چای", Amount(5), Amount(-10), {}}};
    answers.then("questions", [](QWidget& window) {
        // These keys are still meant for the counts. Further down a space changes a row and Return
        // closes the window; within the typing pause neither may happen.
        typeText("blue 7");
        for (int cells = 0; cells < 3; ++cells) typeKey(Qt::Key_Return);
        EXPECT_TRUE(window.isVisible());
        // Waits 150 ms, longer than the pause of 100, so the keys that follow count as answers.
        EXPECT_FALSE(eventually([&] { return !window.isVisible(); }, 150));  // he has stopped typing
        typeKey(Qt::Key_Down);
        typeText(" ");  // the second row's
        savePicture(&window, "dialogs-counts");
        typeKey(Qt::Key_Return);
    });
    EXPECT_TRUE(askCountQuestions(rows));
    EXPECT_TRUE(rows[0].billedLater);
    EXPECT_FALSE(rows[1].billedLater);
    EXPECT_TRUE(rows[1].movedAfter);

    // The same rows are asked again: Ctrl+A has to turn the first one's billedLater from true to
    // false.
    answers.then("all at once", [](QWidget&) {
        typeKey(Qt::Key_A, Qt::ControlModifier);
        typeKey(Qt::Key_Return);
    });
    EXPECT_TRUE(askCountQuestions(rows));
    EXPECT_FALSE(rows[0].billedLater);
}

TEST_F(Details, TenSlotsKeepTheirGapsAndMissingFiles) {
    TZyColumn& column = add(EtImage, "D:\\gone.jpg");
    add(EtText, "neighbour");
    answers.then("slots", [&](QWidget& window) {
        // Chooses the fourth slot, and the picture is pasted there.
        typeText("4");
        paste();
        savePicture(&window, "dialog-attachments");
        typeKey(Qt::Key_Return);
    });
    // One cell holds all the slots, joined by "^". Slots 2 and 3 stay empty between the old path
    // and the new one, and nothing is written for those behind the fourth, which makes four parts
    // and not ten. The path of the missing file must survive, too.
    const QStringList paths = services().editCell(CellDetail::TenPictures, column, 1, 1).split('^');
    ASSERT_EQ(paths.size(), 4);
    EXPECT_EQ(paths.mid(0, 3), QStringList({"D:\\gone.jpg", "", ""}));
    EXPECT_TRUE(paths[3].startsWith(attachmentFolder()));
    EXPECT_EQ(loadPicture(attachmentFile(paths[3])).size(), picture.size());
    EXPECT_EQ(table.cell(2, 1), "neighbour");
}

TEST_F(Details, NeighbouringPictureColumnsHoldASlotEachAndOnlySomeTakePdf) {
    // The name contains the sign that separates slots within a cell, so a path that kept it would
    // fall into two.
    const QString pdf = desk.filePath("bill^1.pdf");
    {
        QPdfWriter writer(pdf);
        // The painter is a temporary and ends with this statement, which completes the PDF before
        // it is dropped anywhere.
        QPainter(&writer).drawRect(0, 0, 900, 900);
    }
    TZyColumn& first = add(EtImage, "old.jpg");
    add(EtImage, "");
    answers.then("pictures only", [&](QWidget& window) {
        drop(window, pdf);
        EXPECT_NE(refusal(window), "");
        typeKey(Qt::Key_Return);
    });
    EXPECT_EQ(TFrmDetail10::ShowDetail(first, 1, 1), "old.jpg");
    answers.then("with pdf", [&](QWidget& window) {
        typeKey(Qt::Key_Delete);
        // The slots run from right to left, so Left goes on to the second one. Here each slot is a
        // column of its own: the first cell ends up empty, and the file goes into column 2.
        typeKey(Qt::Key_Left);
        drop(window, pdf);
        typeKey(Qt::Key_Return);
    });
    EXPECT_EQ(services().editCell(CellDetail::TenFiles, first, 1, 1), "");
    EXPECT_FALSE(loadPicture(table.cell(2, 1)).isNull());
    EXPECT_TRUE(QFile::exists(pdf));
}

TEST_F(Details, CancellingAndReadOnlyCellsLeaveNoFileBehind) {
    TZyColumn& column = add(EtImage, "");
    for (const int key : {Qt::Key_Escape, Qt::Key_Return}) {
        // Two ways to store nothing: Esc in a cell that may be changed, and Return in one that is
        // read-only.
        column.ReadOnly = key == Qt::Key_Return;
        answers.then("picture", [&](QWidget&) {
            paste();
            typeKey(key);
        });
        EXPECT_EQ(TFrmDetail::ShowDetail(column, 1, 1), "");
    }
    // Looks at the whole folder, so it also relies on finding it empty at the start.
    EXPECT_EQ(QDir(attachmentFolder()).entryList(QDir::Files), QStringList());
}

TEST(Scanner, ItsToolDeliversAPictureOrItsReason) {
    const QTemporaryDir desk;
    QImage picture(30, 20, QImage::Format_RGB32);
    picture.fill(Qt::white);
    // The name has no ending that would tell the format, so it is given here.
    picture.save(desk.filePath("page"), "JPEG");
    QFile tool(desk.filePath("scanimage"));
    ASSERT_TRUE(tool.open(QIODevice::WriteOnly));
    // Stands in for the scanner's tool: a first argument that begins with --formatted gets the
    // name of a device, and any other call gets the picture on standard output.
    tool.write("#!/bin/sh\ncase $1 in --formatted*) echo flatbed;; *) cat \"$(dirname $0)/page\";; esac\n");
    // Closed before it is run: the text may still be in the buffer, and Linux doesn't execute a
    // file that is open for writing.
    tool.close();
    tool.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    const QByteArray path = qgetenv("PATH");
    // Puts PATH back however the test ends. The folder goes in front of the old value, so the
    // script is found before a real scanimage.
    const auto restore = qScopeGuard([&] { qputenv("PATH", path); });
    qputenv("PATH", desk.path().toUtf8() + ':' + path);

    bool found = false;
    QObject asker;
    whenScannerFound(&asker, [&] { found = true; });
    // The answer comes through the event loop, which has to be kept running; after 20 seconds the
    // test gives up.
    for (QDeadlineTimer patience(20000); !found && !patience.hasExpired();) QCoreApplication::processEvents();
    EXPECT_TRUE(found);
    EXPECT_EQ(loadPicture(takeFromScanner(desk.path())).size(), picture.size());
    // Now cat fails, and what it writes to standard error has to turn up in the exception.
    QFile::remove(desk.filePath("page"));
    EXPECT_THAT([&] { takeFromScanner(desk.path()); },
                testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("No such file")));
}

TEST_F(Details, TheFloatingPictureNamesAMissingFileAndStaysOnTheScreen) {
    // The place lies far outside the screen, and the window has to be moved back. The limit of
    // 2000 below supposes a screen that isn't wider.
    FrmShowPicture().showFile("D:\\gone.jpg", {5000, 5000, 200, 180});
    EXPECT_TRUE(FrmShowPicture().ImgSgmain->note().contains("gone.jpg"));
    EXPECT_LT(FrmShowPicture().x(), 2000);
    closePictureWindow();
    EXPECT_FALSE(FrmShowPicture().isVisible());
}

struct RecordWindow : Details {
    RecordWindow() {
        record.addColumn();
        TZyColumn& code = record.AddItem("کد", "Code", "", EtText);
        code.MaxLength = 3;
        // Asks for exactly MaxLength characters, where MaxLength alone would let a shorter code
        // pass.
        code.OnSaveColumn = TFrmGetRow::FixSize;
        record.AddItem("نام حساب", "Name", "", EtText).IsNull = false;
        record.AddItem("سقف اعتبار", "Credit", "2500000", EtCurency);
    }
    TZyColumnList record;
};

TEST_F(RecordWindow, TheFirstBadLineGetsTheCursorAndItsReason) {
    recordWindowWidths() = {200, 600};
    answers.then("record", [](QWidget& window) {
        EXPECT_EQ(window.width(), 600);
        typeText("12");
        // Three Returns lead through the three lines, and the last one tries to save. "12" is too
        // short, so the cursor goes back to the code, where "123" replaces it.
        for (int line = 0; line < 3; ++line) typeKey(Qt::Key_Return);
        EXPECT_EQ(refusal(window), "«کد» باید 3 نویسه باشد.");
        typeText("123");
        typeKey(Qt::Key_S, Qt::ControlModifier);
        EXPECT_EQ(refusal(window), "«نام حساب» باید پر شود.");
        savePicture(&window, "dialog-record");
        // Typed without moving first: the refusal has already put the cursor on the empty name.
        typeText("Ali");
        typeKey(Qt::Key_Return);
        EXPECT_EQ(refusal(window), "");
        typeKey(Qt::Key_S, Qt::ControlModifier);
    });
    EXPECT_TRUE(services().editRecord("حساب جدید", record, FmNewMode));
    EXPECT_EQ(record.ItemByField(u"Code") + record.ItemByField(u"Name"), "123Ali");
    EXPECT_EQ(recordWindowWidths().title, 0);
}

TEST_F(RecordWindow, LeavingAChangedRecordAsksAndNoKeepsTheOldValues) {
    FakeServices asked;
    // One answer for each Esc below: Cancel keeps the window open, and No closes it without
    // storing the "123".
    asked.answers = {AnswerCancel, AnswerNo};
    answers.then("record", [](QWidget& window) {
        typeText("123");
        typeKey(Qt::Key_Return);
        typeKey(Qt::Key_Escape);
        EXPECT_TRUE(window.isVisible());
        typeKey(Qt::Key_Escape);
    });
    EXPECT_EQ(TFrmGetRow().ShowForm("a", record, FmEditMode), 2);
    EXPECT_EQ(record.ItemByField(u"Code"), "");
}

TEST_F(RecordWindow, ALimitThatNobodyGaveShowsNothing) {
    TZyColumn& given = record.column(record.columnCount() - 1);
    given.setValue("0");
    // With this mask a limit of 0 is shown as an empty text. The column is the last one that the
    // fixture added, Credit.
    given.Editmask = u'?';
    answers.then("record", [](QWidget& window) {
        const GridTable& lines = window.findChild<TZyRStringGrid*>()->table();
        const TZyColumn& limit = lines.column(lines.columnCount() - 1);
        EXPECT_EQ(shownText(limit, limit.Value()), "");
        typeKey(Qt::Key_Escape);
    });
    TFrmGetRow().ShowForm("a", record, FmEditMode);
}

}  // namespace
