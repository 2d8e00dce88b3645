/*
 * Drives the dialogs with key presses and clicks and checks what they return or show. A test that
 * opens a modal window first queues a callback with answers.then, then makes the blocking call;
 * the callback runs inside the open window and has to close it, so that the call can return its
 * result to the assertion. ChoiceWindow, DialogFrame and WaitWindow are used without such a
 * blocking call, so those tests act on the window object directly. The fixture puts a real
 * PromptService behind services().prompts, while the remaining services come from FakeServices.
 */
#include "dialogs/ChoiceWindow.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/FileChooser.h"
#include "dialogs/FrmDate.h"
#include "dialogs/MessageWindow.h"
#include "dialogs/WaitNotices.h"
#include "dialogs/prompts/ErrorWindow.h"
#include "dialogs/prompts/PromptService.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "sqlserver/Error.h"
#include "support/FakeServices.h"
#include "support/ModalAnswers.h"
#include "support/QtPrinters.h"
#include "support/SerialPeer.h"
#include "support/Widgets.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Theme.h"

#include <gtest/gtest.h>
#include <QApplication>
#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QSpinBox>
#include <QTemporaryDir>
#include <QToolButton>

namespace {

// The members are constructed before the constructor body runs, so windows exists when its address
// is stored. services().prompts merely borrows it, which ties that pointer to the life of one
// test.
struct PromptWindows : testing::Test {
    PromptWindows() {
        resetProgramState();
        installLook();
        services().prompts = &windows;
    }
    FakeServices fake;
    PromptService windows;
    ModalAnswers answers;
};

// The first typed key has to replace the preset: "10" becomes "125", not "10125", and the Persian
// digits come back as Latin ones. Escape yields an empty string, not the preset.
TEST_F(PromptWindows, TypingReplacesThePresetAndEscapeAnswersNothing) {
    answers.then("typed", [](QWidget& window) {
        typeText("۱۲5");
        savePicture(&window, "dialog-input");
        typeKey(Qt::Key_Return);
    });
    EXPECT_EQ(askValue("تخفیف فاکتور", "درصد تخفیف", "10"), "125");
    answers.then("left", [](QWidget&) { typeKey(Qt::Key_Escape); });
    EXPECT_EQ(askValue("a", "b", "10"), "");
}

// A change of year or month lowers the day when the new month is shorter. 1403 is a leap year and
// 1404 is not, so one year up from 1403/12/30 gives 1404/12/29.
TEST_F(PromptWindows, TheYearBoxOfTheDateKeepsADayThatExists) {
    answers.then("with the year", [](QWidget& window) {
        window.findChild<QSpinBox*>()->setFocus();
        typeKey(Qt::Key_Up);
        savePicture(&window, "dialog-date");
        typeKey(Qt::Key_Return);
    });
    EXPECT_EQ(TFrmDate().ShowForm("1403/12/30", true), "1404/12/29");
    // The day has the focus at the start, so typing 12 replaces 31 and leaves year and month
    // alone.
    answers.then("the 12th", [](QWidget&) {
        typeText("12");
        typeKey(Qt::Key_Return);
    });
    EXPECT_EQ(TFrmDate().ShowForm("1405/01/31", true), "1405/01/12");
    // One click back and three on move the date two months ahead, from 1404/11 to 1405/01. The way
    // leads through 1404/12 with its 29 days, and the lowered day stays: 30 becomes 29 although
    // 1405/01 has 31 days.
    answers.then("by mouse", [](QWidget& window) {
        for (auto* turn : window.findChildren<QToolButton*>())  // a month back, and one on
            for (int clicks = turn->toolTip().contains("قبل") ? 1 : 3; clicks > 0; --clicks) turn->click();
        typeKey(Qt::Key_Return);
    });
    EXPECT_EQ(TFrmDate().ShowForm("1404/11/30", true), "1405/01/29");
    // With false as second argument the year box still exists as a child, so findChild returns it,
    // but it is hidden.
    answers.then("without", [](QWidget& window) {
        EXPECT_FALSE(window.findChild<QSpinBox*>()->isVisible());
        typeKey(Qt::Key_Escape);
    });
    EXPECT_EQ(TFrmDate().ShowForm("1403/12/30", false), "");
}

TEST_F(PromptWindows, MessagesCutNoLetterBeforeALineBreakNorOfALongName) {
    // Returns the window as pixels, since lost letters show in the drawing and not in the text.
    // The picture is taken before Return closes the window, and ask blocks until then, so the
    // captured reference is filled when the function returns.
    const auto shown = [&](const QString& text) {
        QImage picture;
        answers.then("message", [&](QWidget& window) {
            picture = window.grab().toImage();
            typeKey(Qt::Key_Return);
        });
        MessageWindow().ask("a", text, BoxIcon::Information, BoxButtons::One, 1);
        return picture;
    };
    EXPECT_EQ(shown("البيانات\rهل"), shown("البيانات \rهل"));
    // The names differ in their last character alone. If the end were cut off, both pictures would
    // be equal.
    EXPECT_NE(shown("master_data.mdf.damaged-20261228-024336111"), shown("master_data.mdf.damaged-20261228-024336112"));
}

TEST_F(PromptWindows, TheFilledButtonOfAQuestionIsTheOneThatEnterPresses) {
    for (const int tabs : {0, 1, 2}) {
        int filled = 0;
        answers.then("question", [&](QWidget& window) {
            for (int tab = 0; tab < tabs; ++tab) typeKey(Qt::Key_Tab);
            // Each filled button appends a digit, 1 for "بلی" and 2 for another. One filled button
            // gives 1 or 2, none gives 0 and two give a number such as 12, so the comparison below
            // also fails when the count is wrong.
            for (const QPushButton* button : window.findChildren<QPushButton*>())
                if (button->isVisible() && isFilled(button)) filled = filled * 10 + (button->text() == "بلی" ? 1 : 2);
            savePicture(&window, QStringLiteral("question-%1").arg(tabs));
            typeKey(Qt::Key_Return);
        });
        const int answer = MessageWindow().ask("a", "حذف شود؟", BoxIcon::Question, BoxButtons::YesNo, 1);
        EXPECT_EQ(filled, answer == AnswerYes ? 1 : 2) << tabs;
    }
}

// A file's message is closed by one key, as any message: only its own key or a click opens the file.
TEST_F(PromptWindows, AMessageOfAFileOpensItOnlyWhenAsked) {
    // AnswerNo is what the O key gives in this set of buttons, so N must not lead to it: N cancels
    // like Escape and Minus.
    const std::pair<int, int> keys[] = {{Qt::Key_Return, AnswerYes},
                                        {Qt::Key_Escape, AnswerCancel},
                                        {Qt::Key_N, AnswerCancel},
                                        {Qt::Key_Minus, AnswerCancel},
                                        {Qt::Key_O, AnswerNo}};
    for (const auto& [key, answer] : keys) {
        // The init capture makes a plain copy of the structured binding, which a lambda cannot
        // capture directly before C++20.
        answers.then("message", [key = key](QWidget& window) {
            savePicture(&window, "saved-file");
            typeKey(key);
        });
        EXPECT_EQ(MessageWindow().ask({}, QStringLiteral("The Excel file was saved as /home/a/Export.xlsx"),
                                      BoxIcon::Information, BoxButtons::OneOrOpen, 0),
                  answer);
    }
}

TEST_F(PromptWindows, ARowsNumberChoosesItFromAPersianKeyboardToo) {
    // Rows are numbered from 1 and choose gets an index from 0, so "2" gives 1. The number is
    // enough without Return, and -1 would mean that choose was not called.
    for (const char* number : {"2", "۲"}) {
        ChoiceWindow window("languages", {}, {{"language", 200}});
        window.setRows({{"Persian"}, {"English"}, {"Arabic"}});
        int chosen = -1;
        window.choose = [&](int index) { chosen = index; };
        activate(&window);
        typeText(number);
        EXPECT_EQ(chosen, 1) << number;
    }
}

// The next payer's code, with Ctrl still held from the save.
TEST_F(PromptWindows, NothingTypedOnChoosesInAGuardedWindow) {
    // Shortens the pause to 100 ms for this test and restores the static value when the scope
    // ends.
    const QScopedValueRollback pause(MessageWindow::typingPauseMs, 100);
    ChoiceWindow window("For whose bounced cheque?", "list-ul", {{"Drawer", 400}});
    window.setRows({{"Not known yet"}, {"Reza"}, {"Omid"}});
    window.guard();
    int chosen = -1;
    window.choose = [&](int index) { chosen = index; };
    activate(&window);
    // Three ways to choose are tried within the pause: a number with Ctrl, a plain number and
    // Return. The guard has to drop them all.
    typeKey(Qt::Key_3, Qt::ControlModifier);
    typeText("2");
    typeKey(Qt::Key_Return);
    savePicture(&window, "dialogs-guarded-choice");
    EXPECT_EQ(chosen, -1);
    // Waiting 150 ms outlasts the pause of 100 ms and also shows that the dropped keys are not
    // carried out later. After it, Down and Return choose index 1 as usual.
    EXPECT_FALSE(eventually([&] { return chosen >= 0; }, 150));  // he has stopped typing
    typeKey(Qt::Key_Down);
    typeKey(Qt::Key_Return);
    EXPECT_EQ(chosen, 1);
}

TEST_F(PromptWindows, F2TakesTheAnswerOfThePicker) {
    // F2 opens the fake picker, which answers with this value at once; Return then accepts it as
    // if it had been typed. The fake notes the picker's name and option in opened.
    fake.picked = {"103001"};
    answers.then("input", [](QWidget&) {
        typeKey(Qt::Key_F2);
        typeKey(Qt::Key_Return);
    });
    EXPECT_EQ(askValue({.title = "a", .picker = "Accounts", .pickerOption1 = "1=1"}), "103001");
    EXPECT_EQ(fake.opened, QStringList{"Accounts|1=1|"});
}

TEST_F(PromptWindows, AFilesNameHasTheWholeWidthAndItsKeysStandBelow) {
    answers.then("left", [](QWidget& window) {
        const QRect name = window.findChild<QLineEdit*>("fileNameEdit")->geometry();
        EXPECT_GT(name.width(), window.width() * 3 / 4);
        // mapTo gives the button's position in the window even when it sits in a nested widget.
        for (const QPushButton* key : window.findChildren<QPushButton*>())
            EXPECT_GT(key->mapTo(&window, QPoint()).y(), name.bottom()) << qUtf8Printable(key->text());
        typeKey(Qt::Key_Escape);
    });
    EXPECT_EQ(chooseExistingFile("a", QDir::tempPath(), "*.xlsx"), "");
}

TEST_F(PromptWindows, ANoteKeepsItsLinesAndEscCancelsIt) {
    // Return breaks the line here, and Ctrl+Return accepts the note. The cursor starts behind the
    // preset, so "two" lands after "one". An empty optional tells a cancelled note from an empty
    // one.
    answers.then("written", [](QWidget&) {
        typeKey(Qt::Key_Return);
        typeText("two");
        typeKey(Qt::Key_Return, Qt::ControlModifier);
    });
    EXPECT_EQ(askNote({}, "one").value_or("cancelled"), "one\ntwo");
    answers.then("left", [](QWidget&) { typeKey(Qt::Key_Escape); });
    EXPECT_FALSE(askNote({}, "one"));
}

TEST_F(PromptWindows, AnErrorIsShownOnceWithItsReasonAndEndsTheWaiting) {
    ShowWaitNProgress(10);
    // Errors reported while the window is open join its text, and a repeated one is added once.
    // The wait box opened above must be gone by then.
    answers.then("error", [](QWidget& window) {
        showError(QStringLiteral("meanwhile"));
        showError(QStringLiteral("meanwhile"));
        const QString text = static_cast<TFrmError&>(window).text();
        EXPECT_TRUE(text.contains("Invalid column name 'Fi2'") && text.contains("فاکتور فروش"));
        EXPECT_EQ(text.count("meanwhile"), 1);
        EXPECT_FALSE(FrmWaitN().isVisible());
        savePicture(&window, "dialog-error");
        typeKey(Qt::Key_Return);
    });
    // The rethrow passes the same exception object to the outer handler. Its showError must not
    // open a second window, and no further callback is queued to close one.
    try {
        try {
            throw sqlserver::Error(sqlserver::ErrorKind::Name, "Invalid column name 'Fi2'");
        } catch (const std::exception& error) {
            showError(error, "فاکتور فروش");
            throw;
        }
    } catch (const std::exception& error) {
        showError(error);
    }
}

TEST_F(PromptWindows, ErrorsCanBeReadWhenTheirWindowsAreClosed) {
    const QTemporaryDir folder;
    setDataRoot(folder.path());
    session().CurrentUserName = "zahra";
    const auto kept = [&](const char* name) {
        QFile file(folder.filePath(name));
        return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
    };
    // Reports one reason twice, the second time from inside the open window. The log must hold it
    // once.
    const auto failTwice = [&](const QString& reason) {
        answers.then("error", [&](QWidget&) {
            showError(reason);
            typeKey(Qt::Key_Escape);
        });
        showError(reason);
    };
    failTwice("کالا پیدا نشد\nStep 2");
    EXPECT_TRUE(kept("errors.txt").endsWith(" zahra\nکالا پیدا نشد\nStep 2\n\n"));
    EXPECT_EQ(kept("errors.txt").count("Step 2"), 1);
    // Growing the file to 600,000 bytes makes the next error move it to errors-former.txt and
    // begin a new one. The first round moves "Step 2" away and writes "second"; the next moves
    // "second" over the former file and writes "third".
    for (const char* reason : {"second", "third"}) {
        ASSERT_TRUE(QFile::resize(folder.filePath("errors.txt"), 600'000));
        failTwice(reason);
    }
    EXPECT_TRUE(kept("errors-former.txt").contains("second") && kept("errors.txt").contains("third"));
    EXPECT_FALSE(kept("errors.txt").contains("second"));

    QFile::remove(folder.filePath("errors.txt"));
    // A folder with the log's name makes writing fail, and the window must still open. The file
    // has to be removed first, or mkdir would fail.
    QDir(folder.path()).mkdir("errors.txt");
    failTwice("shown where nothing can be written");
}

TEST_F(PromptWindows, WaitBoxesCloseAtTheirOwnMaximumAndRowsNeitherOpenNorClose) {
    // This box and the one behind FrmWaitN() count separately: the shared one closes at its 2,
    // this one at its 3. startRows does not open a closed box, and stepRows at the last row does
    // not close an open one.
    WaitWindow plain;
    plain.startRows(5);
    EXPECT_FALSE(plain.isVisible());
    plain.open(3);
    ShowWaitNProgress(2);
    plain.startRows(3);
    plain.stepRows(3);
    SetWaitNProgressText(2, "done");
    EXPECT_FALSE(FrmWaitN().isVisible());
    EXPECT_TRUE(plain.isVisible());
    plain.step(3, {});
    EXPECT_FALSE(plain.isVisible());
}

TEST_F(PromptWindows, ARefusalTakesNoRoomFromOtherTexts) {
    DialogFrame window("clipboard");
    auto* question = new QLabel("This document has rows already (6): Sara, Reza, Lena, Omid, Parisa, Mina");
    question->setWordWrap(true);
    question->setFixedWidth(200);
    window.body().addWidget(question);
    window.addOkAndCancel();
    window.show();
    window.refuse("Say what happens to the rows that are there");
    // Delivers the pending layout events, so that the height measured next already includes the
    // room taken by the refusal. The fixed width of 200 makes the question wrap and need several
    // lines.
    QCoreApplication::sendPostedEvents();
    EXPECT_GE(question->height(), question->heightForWidth(question->width()));
}

}  // namespace
