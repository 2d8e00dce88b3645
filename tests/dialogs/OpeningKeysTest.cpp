// Under X11 a key goes to the window that has the keyboard when it is pressed, also if a window is opening. These tests
// run under Xvfb, in a program of their own; without it they are skipped.
#include "dialogs/BackgroundWait.h"
#include "dialogs/MessageWindow.h"
#include "dialogs/keyboard/LastPress.h"
#include "dialogs/keyboard/OpeningKeys.h"
#include "sqlserver/LongReading.h"
#include "support/FakeServices.h"
#include "support/XScreen.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/fields/LatinShortcuts.h"
#include "toolkit/fields/PressedAt.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QDialog>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QProcess>
#include <QScopedValueRollback>
#include <QShortcut>
#include <QThread>
#include <QTimer>

#include <gtest/gtest.h>

#include <functional>

TEST(UnderX11, KeysReachTheWindowsThatOpen) {
    if (!hasXServer()) GTEST_SKIP() << "Xvfb isn't installed";
    const RunUnderX run = runUnderX("DISABLED_X11Keys.*", "800x600", 240'000);
    EXPECT_TRUE(run.isWell && run.report.contains("[  PASSED  ] 20 tests")) << run.report.data();
}

TEST(UnderX11, KeysAnswerWhateverTheClockOfAFarScreenSays) {
    if (!hasXServer()) GTEST_SKIP() << "Xvfb isn't installed";
    const RunUnderX run = runUnderX("DISABLED_FarScreen.*", "800x600", 240'000, Screen::InTheNetwork);
    EXPECT_TRUE(run.isWell && run.report.contains("[  PASSED  ] 1 test")) << run.report.data();
}

// Their places on the keyboard.
enum Key : uint8_t {
    Escape = 9,
    Digit1 = 10,
    Digit2,
    Digit3,
    Digit4,
    Y = 29,
    Enter = 36,
    A = 38,
    S = 39,
    D = 40,
    X = 53,
    N = 57,
    F2 = 68,
    F9 = 75,
    Home = 110,
    Down = 116
};

struct DISABLED_X11Keys : testing::Test {
    DISABLED_X11Keys() {
        keepKeysForOpeningWindows();
        watchPresses();
        opener.show();
        // There is no window manager that would give the keyboard to a new window, a moment after it has opened.
        QObject::connect(&manager, &QTimer::timeout, [this] {
            QWidget* modal = QApplication::activeModalWidget();
            (modal ? modal : &opener)->activateWindow();
        });
        manager.start(30);
        waitUntil([this] { return opener.isActiveWindow(); });
    }
    ~DISABLED_X11Keys() override {
        // A server that is busy forgets what it hasn't done yet, and a button would stay pressed.
        free(xcb_get_input_focus_reply(line, xcb_get_input_focus(line), nullptr));
        xcb_disconnect(line);
    }

    // All at once, as a program finds them that was busy.
    void press(std::initializer_list<Key> keys, xcb_timestamp_t time = 1, int layout = 0) {
        xcb_get_input_focus_reply_t* focus = xcb_get_input_focus_reply(line, xcb_get_input_focus(line), nullptr);
        for (const Key place : keys) {
            for (const int type : {XCB_KEY_PRESS, XCB_KEY_RELEASE}) {
                xcb_key_press_event_t key{};
                key.response_type = uint8_t(type);
                key.detail = place;
                key.time = time;
                key.state = uint16_t(layout << 13 | held);
                key.event = focus->focus;
                key.same_screen = true;
                xcb_send_event(line, false, focus->focus, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<char*>(&key));
            }
        }
        free(focus);
        xcb_flush(line);
    }
    // On the keyboard: the X server decides where they go.
    void strike(std::initializer_list<Key> keys) {
        for (const Key place : keys)
            for (const int type : {XCB_KEY_PRESS, XCB_KEY_RELEASE}) input(type, place);
    }
    void input(int type, uint8_t place) {
        inputOnX(line, type, place);
        xcb_flush(line);
    }
    // As at the program's start: then nothing is on the screen, and nobody gives the keyboard to the next window.
    void answerFirstWindow() {
        manager.stop();
        opener.hide();
        QDialog login;
        QTimer::singleShot(0, &login, [&] {
            waitUntil([&] { return login.isActiveWindow(); });
            keepKeysForNextWindow(login);
            login.accept();
        });
        login.exec();
    }
    bool isKeyboardFree() {
        xcb_grab_keyboard_reply_t* grab = xcb_grab_keyboard_reply(
            line,
            xcb_grab_keyboard(line, false, xcb_setup_roots_iterator(xcb_get_setup(line)).data->root, XCB_CURRENT_TIME,
                              XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC),
            nullptr);
        const bool isFree = grab->status == XCB_GRAB_STATUS_SUCCESS;
        free(grab);
        xcb_ungrab_keyboard(line, XCB_CURRENT_TIME);
        return isFree;
    }
    static void waitUntil(const std::function<bool()>& isSo) {
        QElapsedTimer timer;
        timer.start();
        while (!isSo() && timer.elapsed() < 5000) QApplication::processEvents(QEventLoop::AllEvents, 20);
    }

    struct Opener : QLineEdit {
        std::function<void()> open;
        void keyPressEvent(QKeyEvent* event) override {
            event->key() == Qt::Key_F9 ? open() : QLineEdit::keyPressEvent(event);
        }
    };
    // What the user does so long after he sees the question. If that doesn't answer, N does in the end.
    static int answerTo(const QString& text, int milliseconds, const std::function<void(MessageWindow&)>& act,
                        const std::function<void()>& giveUp) {
        MessageWindow question;
        QTimer::singleShot(0, &question, [&] {
            waitUntil([&] { return question.isActiveWindow(); });
            QTimer::singleShot(milliseconds, &question, [&] { act(question); });
            QTimer::singleShot(4000, &question, giveUp);
        });
        return question.ask("", text, BoxIcon::Question, BoxButtons::YesNo, 0);
    }

    FakeServices services;
    Opener opener;
    int held = 0;  // Ctrl or Alt
    QTimer manager;
    xcb_connection_t* line = xcb_connect(nullptr, nullptr);
};

TEST_F(DISABLED_X11Keys, GoToTheWindowThatIsThereAtTheirTurn) {
    QStringList typed;
    opener.open = [&] {
        QDialog dialog;
        QLineEdit field(&dialog);
        dialog.exec();
        typed << field.text();
    };
    press({F9, Digit1, Digit2, Escape, Digit3, F9, Digit4, Escape, Digit1});
    waitUntil([&] { return opener.text().size() == 2; });
    EXPECT_EQ(typed, QStringList({"12", "4"}));
    EXPECT_EQ(opener.text(), "31");
    EXPECT_EQ(services.alerts.size(), 0);
}

// The second one is on its way to it by then.
TEST_F(DISABLED_X11Keys, GoBehindAWindowThatTheFirstOneCloses) {
    struct Closing : QDialog {
        void keyReleaseEvent(QKeyEvent* event) override {
            if (event->key() == Qt::Key_1) QMetaObject::invokeMethod(this, &QDialog::accept, Qt::QueuedConnection);
        }
    };
    opener.open = [] { Closing().exec(); };
    press({F9, Digit1, Digit2, Digit3});
    waitUntil([&] { return opener.text().size() == 2; });
    EXPECT_EQ(opener.text(), "23");
}

TEST_F(DISABLED_X11Keys, AnswerNoQuestionThatNobodyHasSeen) {
    int answer = 0;
    const QScopedValueRollback slowReader(MessageWindow::quickestAnswerMs, 1000);
    opener.open = [&] {
        MessageWindow question;
        QTimer::singleShot(0, &question, [&] {
            waitUntil([&] { return question.isActiveWindow(); });
            strike({Y});
            QTimer::singleShot(1500, &question, [&] { strike({N}); });
        });
        answer = question.ask("", "Delete the invoice?", BoxIcon::Question, BoxButtons::YesNo, 0);
    };
    press({F9, Y});
    waitUntil([&] { return answer != 0; });
    EXPECT_EQ(answer, AnswerNo);
    EXPECT_EQ(services.alerts.size(), 2);  // one for each Y
}

// The program is busy before it has painted the question, and sees the key long after that was pressed.
TEST_F(DISABLED_X11Keys, AnswerNoQuestionThatABusyProgramHasNotShown) {
    int answer = 0;
    opener.open = [&] {
        MessageWindow question;
        QTimer::singleShot(0, &question, [&] {
            waitUntil([&] { return question.isActiveWindow(); });
            strike({Y});
            QThread::msleep(1200);
            QTimer::singleShot(1500, &question, [&] { strike({N}); });
        });
        answer = question.ask("", "Delete the invoice?", BoxIcon::Question, BoxButtons::YesNo, 0);
    };
    press({F9});
    waitUntil([&] { return answer != 0; });
    EXPECT_EQ(answer, AnswerNo);
    EXPECT_EQ(services.alerts.size(), 1);
}

// Behind a command he waits for what it does: neither question is in his way.
TEST_F(DISABLED_X11Keys, AnswerAtOnceWhoeverReadsTheQuestion) {
    QList<int> answers;
    opener.open = [&] {
        for (const char* text : {"Delete the invoice?", "And its cheque?"})
            answers << answerTo(text, 300, [&](MessageWindow&) { strike({Enter}); }, [&] { strike({N}); });
    };
    press({Digit1, F9});
    waitUntil([&] { return answers.size() == 2; });
    EXPECT_EQ(answers, QList({int(AnswerYes), int(AnswerYes)}));
}

TEST_F(DISABLED_X11Keys, AnswerAndGoOnAsFastAsAHandCan) {
    int answer = 0;
    QEventLoop untilTyped;
    QObject::connect(&opener, &QLineEdit::returnPressed, [&] {
        const auto goOn = [&](MessageWindow&) {
            strike({Enter});
            QTimer::singleShot(50, &opener, [&] { strike({Digit2, Digit3}); });
        };
        answer = answerTo("More than there is. Go on?", 700, goOn, [&] { strike({N}); });
    });
    press({Digit1, Enter});
    QObject::connect(&opener, &QLineEdit::textChanged, [&](const QString& text) {
        if (text.size() == 3) QTimer::singleShot(100, &untilTyped, &QEventLoop::quit);  // its release comes, too
    });
    QTimer::singleShot(6000, &untilTyped, &QEventLoop::quit);
    untilTyped.exec();
    EXPECT_EQ(answer, AnswerYes);
    EXPECT_EQ(opener.text(), "123");
}

// The X server presses it again and again, for the first time long after the question has come.
TEST_F(DISABLED_X11Keys, AnswerNothingWhileTheyAreHeld) {
    int answer = 0;
    opener.open = [&] {
        const auto hold = [&](MessageWindow& question) {
            input(XCB_KEY_PRESS, Enter);
            QTimer::singleShot(1300, &question, [&] { input(XCB_KEY_RELEASE, Enter); });
        };
        answer = answerTo("Delete the invoice?", 0, hold, [&] { strike({N}); });
        input(XCB_KEY_RELEASE, Enter);
    };
    press({F9});
    waitUntil([&] { return answer != 0; });
    EXPECT_EQ(answer, AnswerNo);
}

// A busy program finds its repetitions in one heap, as it does keys that were struck again.
TEST_F(DISABLED_X11Keys, GiveACommandOnceWhileTheyAreHeld) {
    int given = 0;
    opener.open = [&] {
        ++given;
        QThread::msleep(100);
    };
    for (const Key key : {F9, Digit1}) {
        input(XCB_KEY_PRESS, key);
        QDeadlineTimer release(1300);
        waitUntil([&] { return release.hasExpired(); });
        input(XCB_KEY_RELEASE, key);
    }
    EXPECT_EQ(given, 1);
    EXPECT_GT(opener.text().size(), 3);
    strike({F9, F9});
    waitUntil([&] { return given == 3; });
    EXPECT_EQ(given, 3);
}

TEST_F(DISABLED_X11Keys, GoOnBehindTheLetterThatAnswers) {
    int answer = 0, opened = 0;
    QEventLoop untilOpened;
    opener.open = [&] {
        if (++opened == 2) return QTimer::singleShot(100, &untilOpened, &QEventLoop::quit);
        const auto goOn = [&](MessageWindow&) { strike({Y, F9}); };
        answer = answerTo("Delete the invoice?", 300, goOn, [&] { strike({N}); });
        QTimer::singleShot(2000, &untilOpened, &QEventLoop::quit);
    };
    press({F9});
    untilOpened.exec();
    EXPECT_EQ(answer, AnswerYes);
    EXPECT_EQ(opened, 2);
}

// "Yes, and now for 123": he has read the question, and types the next code at once.
TEST_F(DISABLED_X11Keys, GoOnWithACodeBehindTheLetterThatAnswers) {
    int answer = 0;
    QEventLoop untilTyped;
    opener.open = [&] {
        const auto goOn = [&](MessageWindow&) { strike({Y, Digit1, Digit2, Digit3}); };
        answer = answerTo("Does it begin the next one?", 300, goOn, [&] { strike({N}); });
    };
    QObject::connect(&opener, &QLineEdit::textChanged, [&](const QString& text) {
        if (text.size() == 3) QTimer::singleShot(100, &untilTyped, &QEventLoop::quit);  // its release comes, too
    });
    QTimer::singleShot(6000, &untilTyped, &QEventLoop::quit);
    press({F9});
    untilTyped.exec();
    EXPECT_EQ(answer, AnswerYes);
    EXPECT_EQ(opener.text(), "123");
}

// By a click, or by a letter that had to stay alone: the next key was pressed a moment before.
TEST_F(DISABLED_X11Keys, GoBehindAWindowThatClosesMeanwhile) {
    QDialog question;
    QTimer::singleShot(0, &question, [&] {
        waitUntil([&] { return question.isActiveWindow(); });
        strike({Digit1, Digit2, Digit3});
        free(xcb_get_input_focus_reply(line, xcb_get_input_focus(line), nullptr));
        question.accept();
    });
    question.exec();
    waitUntil([&] { return opener.text().size() == 3; });
    EXPECT_EQ(opener.text(), "123");
}

// The second half of a double click on what lay there before.
TEST_F(DISABLED_X11Keys, AndClicksAnswerNoQuestionThatHasOnlyJustCome) {
    int answer = 0;
    opener.open = [&] {
        const auto clickYes = [&](const MessageWindow& question) {
            const QWidget& yes = *question.focusWidget();
            QCursor::setPos(yes.mapToGlobal(yes.rect().center()));
            for (const int type : {XCB_BUTTON_PRESS, XCB_BUTTON_RELEASE}) input(type, XCB_BUTTON_INDEX_1);
        };
        answer = answerTo("Delete the invoice?", 0, clickYes, [&] { strike({N}); });
        if (answer == AnswerNo) answer = answerTo("Delete the invoice?", 300, clickYes, [&] { strike({N}); });
    };
    press({F9});
    waitUntil([&] { return answer != 0; });
    EXPECT_EQ(answer, AnswerYes);
}

// "Ctrl+S, Esc, the next document" in one go, and the save takes long: it isn't given up.
TEST_F(DISABLED_X11Keys, EndNoReadingThatNobodyKnewOf) {
    const QScopedValueRollback patience(EscEndsReading::patienceMs, 0);
    const auto readsOnFor = [](int milliseconds) {
        QElapsedTimer timer;
        timer.start();
        while (timer.elapsed() < milliseconds)
            if (!sqlserver::readsOn()) return false;
        return true;
    };
    bool isDone = false, isGivenUp = false;
    opener.open = [&] {
        const EscEndsReading reading;
        isDone = readsOnFor(300);
        press({Escape}, 60000);
        isGivenUp = !readsOnFor(3000);
    };
    press({F9, Escape, Digit1});
    waitUntil([&] { return isGivenUp; });
    EXPECT_TRUE(isDone);
    EXPECT_TRUE(isGivenUp);
}

TEST_F(DISABLED_X11Keys, ReachTheirWindowBehindAnotherProgram) {
    opener.open = [] { QThread::msleep(60); };
    press({F9, F9, F9, F9, F9, Digit1, Digit2});
    manager.stop();
    xcb_set_input_focus(line, XCB_INPUT_FOCUS_NONE, XCB_NONE, XCB_CURRENT_TIME);
    xcb_flush(line);
    waitUntil([&] { return opener.text().size() == 2; });
    EXPECT_EQ(opener.text(), "12");
    EXPECT_EQ(QGuiApplication::focusWindow(), nullptr);
}

TEST_F(DISABLED_X11Keys, WaitForTheNextOfTheFirstWindows) {
    answerFirstWindow();
    strike({Digit1, Digit2});
    QThread::msleep(60);
    QLineEdit next;
    next.show();
    strike({Digit3});
    waitUntil([&] { return next.text().size() == 3; });
    strike({Digit4});
    waitUntil([&] { return next.text().size() == 4; });
    EXPECT_EQ(next.text(), "1234");
}

// He doesn't wait for the next window. This program is busy, and can't see the click itself.
TEST_F(DISABLED_X11Keys, GoToTheProgramThatTheUserClicks) {
    answerFirstWindow();
    EXPECT_FALSE(isKeyboardFree());
    input(XCB_BUTTON_PRESS, XCB_BUTTON_INDEX_1);
    QThread::msleep(500);
    EXPECT_TRUE(isKeyboardFree());
    input(XCB_BUTTON_RELEASE, XCB_BUTTON_INDEX_1);
}

TEST_F(DISABLED_X11Keys, ChooseInTheMenuThatTheNextWindowOpensWith) {
    answerFirstWindow();
    strike({Down, Enter});
    QWidget next;
    next.show();
    QMenu years;
    QString chosen;
    for (const char* year : {"1405", "1406"}) years.addAction(year, [&, year] { chosen = year; });
    years.popup({});
    years.setActiveAction(years.actions().first());
    waitUntil([&] { return !chosen.isEmpty(); });
    EXPECT_EQ(chosen, "1406");
}

// Under X11 alone it is another Delete for a line edit.
TEST_F(DISABLED_X11Keys, DeleteNoLetterOfACellWithCtrlD) {
    QDialog window(&opener);
    window.setModal(true);
    TZyStringGrid grid(&window);
    GridTable& table = grid.table();
    table.addColumn();
    TZyColumn& column = table.addColumn();
    column.FieldName = column.DisplayName = "Code";
    table.setRowCount(2);
    table.Clear();
    window.show();
    grid.setFocus();
    waitUntil([&] { return window.isActiveWindow(); });
    press({Digit1, Digit2, F2, Home});
    waitUntil([&] { return grid.isEditing(); });
    held = XCB_MOD_MASK_CONTROL;
    press({D});
    held = 0;
    press({Enter});
    waitUntil([&] { return !grid.isEditing(); });
    EXPECT_EQ(table.GetByField(u"Code", 1), "12");
}

// The field that opens changes the layout for what was typed before; afterwards the user may change it, too.
TEST_F(DISABLED_X11Keys, WriteInTheLayoutOfTheirFieldOrOfTheUser) {
    ASSERT_EQ(QProcess::execute("setxkbmap", {"-layout", "us,ir"}), 0);
    opener.open = [] { SetFarsiKeyboard(); };
    press({F9, N});
    waitUntil([&] { return opener.text().size() == 1; });
    press({Y, N}, 1, 0);
    press({Y, N}, 1, 1);
    waitUntil([&] { return opener.text().size() == 5; });
    EXPECT_EQ(opener.text(), QStringLiteral(u"دynغد"));
}

// Letters that a field is asked about: it knows Ctrl+Z as its own, and takes a foreign letter for the window's command.
struct AskedKeys : QObject {
    QString letters;
    bool eventFilter(QObject*, QEvent* event) override {
        const auto* key = event->type() == QEvent::ShortcutOverride ? static_cast<QKeyEvent*>(event) : nullptr;
        if (key && !isModifierKey(*key)) letters += QChar(key->key());
        return false;
    }
};

TEST_F(DISABLED_X11Keys, AreShortcutsWithoutALatinLayout) {
    findShortcutsWithoutLatinLayout();
    AskedKeys asked;
    opener.installEventFilter(&asked);
    int saves = 0, prices = 0;
    QObject::connect(new QShortcut(QKeySequence("Ctrl+S"), &opener), &QShortcut::activated, [&] { ++saves; });
    QObject::connect(new QShortcut(QKeySequence("Alt+D"), &opener), &QShortcut::activated, [&] { ++prices; });
    for (const char* layout : {"ir", "ara", "us"}) {
        ASSERT_EQ(QProcess::execute("setxkbmap", {"-layout", layout}), 0);
        opener.setText(layout);
        saves = prices = 0;
        asked.letters.clear();
        held = XCB_MOD_MASK_CONTROL;
        press({A, X, S});
        waitUntil([&] { return saves != 0; });
        EXPECT_EQ(saves, 1) << layout;
        EXPECT_EQ(opener.text(), "") << layout;
        EXPECT_EQ(asked.letters, "AXS") << layout;
        held = XCB_MOD_MASK_1;
        press({D});
        waitUntil([&] { return prices != 0; });
        EXPECT_EQ(prices, 1) << layout;
    }
}

using DISABLED_FarScreen = DISABLED_X11Keys;

TEST_F(DISABLED_FarScreen, AnswersCount) {
    int answer = 0;
    opener.open = [&] {
        const auto behind = xcb_timestamp_t(millisecondsNow() - 60'000);
        answer = answerTo(
            "Delete the invoice?", 600, [&](MessageWindow&) { press({Enter}, behind); }, [&] { press({N}, 1); });
    };
    press({F9});
    waitUntil([&] { return answer != 0; });
    EXPECT_EQ(answer, AnswerYes);
}
