// The box that shows while a statement keeps the user waiting, and what he types meanwhile.
#include "dialogs/BackgroundWait.h"
#include "dialogs/MessageWindow.h"
#include "dialogs/keyboard/TypedAhead.h"
#include "dialogs/prompts/ErrorWindow.h"
#include "sqlserver/LongReading.h"
#include "support/FakeServices.h"
#include "support/Widgets.h"
#include "toolkit/fields/PressedAt.h"

#include <QApplication>
#include <QEventLoop>
#include <QKeyEvent>
#include <QLineEdit>
#include <QScopedValueRollback>
#include <QShortcut>
#include <QThread>
#include <QTimer>

#include <gtest/gtest.h>

struct LongReadings : testing::Test {
    LongReadings() {
        // Without patience the next call of readsOn already looks at what was typed. The value is
        // static and outlives the test, so the destructor puts back 2000.
        EscEndsReading::patienceMs = 0;
        activate(&opener);
    }
    ~LongReadings() override { EscEndsReading::patienceMs = 2000; }

    // As the window system hands them over, once events are looked at.
    void types(const QString& text) {
        // For digits and Latin letters Qt's key code is the code of the capital letter: "y"
        // becomes Key_Y with the text "y".
        for (const QChar letter : text) press(letter.toUpper().unicode(), letter);
    }
    void press(int key, const QString& text = {}) {
        // Posted and not sent: the keys lie in the queue until a reading or waitForUser processes
        // events, and Qt deletes them afterwards.
        for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
            QApplication::postEvent(&opener, new QKeyEvent(type, key, Qt::NoModifier, text));
    }
    static void waitForUser(int milliseconds = 100) {
        QEventLoop loop;
        QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
        loop.exec();
    }

    // Counts the Esc presses that get as far as the field, which tells a dropped one from one that
    // was handed on.
    struct Field : QLineEdit {
        int escapes = 0;
        void keyPressEvent(QKeyEvent* event) override {
            escapes += event->key() == Qt::Key_Escape;
            QLineEdit::keyPressEvent(event);
        }
    };
    FakeServices services;
    Field opener;
};

TEST_F(LongReadings, HandKeysOnToTheWindowThatOpensBehindThem) {
    QLineEdit opened;
    opened.setWindowModality(Qt::ApplicationModal);
    {
        // The reading lasts as long as this object. The digits come in two goes, with a look at
        // the events behind each, and must arrive as one text in their order.
        const EscEndsReading reading;
        types("12");
        EXPECT_TRUE(sqlserver::readsOn());
        types("34");
        EXPECT_TRUE(sqlserver::readsOn());
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);  // the program isn't done yet
    }
    activate(&opened);
    waitForUser();
    EXPECT_EQ(opened.text(), "1234");
    EXPECT_EQ(opener.text(), "");
}

TEST_F(LongReadings, HandKeysOnToShortcutsToo) {
    QWidget opened;
    QLineEdit first(&opened), search(&opened);
    first.setFocus();
    QObject::connect(new QShortcut(Qt::Key_F9, &opened), &QShortcut::activated, &search, [&] { search.setFocus(); });
    {
        const EscEndsReading reading;
        // F9 has to act before the digits are handed on. If they overtook it, they would land in
        // the first field, which has the focus until the shortcut moves it.
        press(Qt::Key_F9);
        types("12");
        EXPECT_TRUE(sqlserver::readsOn());
    }
    activate(&opened);
    waitForUser();
    EXPECT_EQ(search.text(), "12");
}

// The work goes on behind the statement for longer than anybody waits for a window's keyboard.
TEST_F(LongReadings, HandKeysOnHoweverLongTheWindowTakes) {
    const QScopedValueRollback patience(TypedAhead::focusPatienceMs, 300);
    QLineEdit opened;
    opened.setWindowModality(Qt::ApplicationModal);
    {
        const EscEndsReading reading;
        types("12");
        EXPECT_TRUE(sqlserver::readsOn());
    }
    // These 350 ms outlast the patience of 300, but no events run meanwhile. The window becomes
    // active some 30 ms into the wait of 200, and the digits must still reach it, without an
    // alert.
    QThread::msleep(350);
    opened.show();
    QTimer::singleShot(30, [&] { activate(&opened); });
    waitForUser(200);
    EXPECT_EQ(opened.text(), "12");
    EXPECT_EQ(services.alerts.size(), 0);
}

TEST_F(LongReadings, NeverAnswerAQuestionWithKeysThatWereTypedBeforeIt) {
    {
        const EscEndsReading reading;
        types("y");
        press(Qt::Key_Return);
        EXPECT_TRUE(sqlserver::readsOn());
    }
    MessageWindow question;
    bool waitsForAnswer = false;
    // Runs inside ask, which blocks. After 150 ms the question must still be open, so neither the
    // y nor Return has answered it; reject then ends it, or the test would hang.
    QTimer::singleShot(150, [&] { waitsForAnswer = question.isVisible(), question.reject(); });
    question.ask("", "Delete the invoice?", BoxIcon::Question, BoxButtons::YesNo, 1);
    EXPECT_TRUE(waitsForAnswer);
    EXPECT_EQ(services.alerts.size(), 1);
}

TEST_F(LongReadings, NeverCloseTheErrorThatEndedThem) {
    {
        const EscEndsReading reading;
        press(Qt::Key_Return);
        EXPECT_TRUE(sqlserver::readsOn());
    }
    TFrmError error;
    bool isRead = false;
    // The comma reads isVisible before reject closes the box. Had the Return been handed on, the
    // box would be gone by now and isRead would stay false.
    QTimer::singleShot(150, [&] { isRead = error.isVisible(), error.reject(); });
    error.ShowForm("The line was lost");
    EXPECT_TRUE(isRead);
}

TEST_F(LongReadings, TellWhoeverTypedDuringABackup) {
    types("12");
    // Nothing is handed on here: the digits are dropped, and one alert tells of it.
    waitWithWindows([] { QThread::msleep(100); });
    waitForUser();
    EXPECT_EQ(opener.text(), "");
    EXPECT_EQ(services.alerts.size(), 1);
}

TEST_F(LongReadings, DropKeysOfAWindowThatTheUserGaveUpAndAnImpatientSecondEsc) {
    {
        const EscEndsReading reading;
        types("12");
        press(Qt::Key_Escape);
        EXPECT_FALSE(sqlserver::readsOn());
    }
    // Comes right behind the Esc that ended the reading, so it counts as impatience and is dropped
    // like the digits.
    press(Qt::Key_Escape);
    waitForUser();
    EXPECT_EQ(opener.text(), "");
    EXPECT_EQ(opener.escapes, 0);
    ASSERT_EQ(services.alerts.size(), 1);  // he is told that they are gone
    // Once the double-click interval is over, Esc is an ordinary key again and reaches the field.
    waitForUser(QApplication::doubleClickInterval() + 50);
    press(Qt::Key_Escape);
    waitForUser();
    EXPECT_EQ(opener.escapes, 1);
}

// The program is busy, and sees the second one late.
TEST_F(LongReadings, DropASecondEscHoweverLateItComes) {
    {
        const EscEndsReading reading;
        press(Qt::Key_Escape);
        EXPECT_FALSE(sqlserver::readsOn());
    }
    waitForUser();
    auto* second = new QKeyEvent(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
    // The stamp is taken before the sleep: the key was pressed about 100 ms after the first Esc
    // but arrives when the double-click interval is over. The time of the press decides, not that
    // of the arrival.
    second->setTimestamp(quint64(millisecondsNow()));
    QThread::msleep(unsigned(QApplication::doubleClickInterval()) + 50);
    QApplication::postEvent(&opener, second);
    waitForUser();
    EXPECT_EQ(opener.escapes, 0);
}

TEST_F(LongReadings, TakeNoEscFromWhoeverWentOnMeanwhile) {
    {
        const EscEndsReading reading;
        press(Qt::Key_Escape);
        EXPECT_FALSE(sqlserver::readsOn());
    }
    waitForUser();
    // The 5 between the two shows that he has gone on, so the second Esc counts although it comes
    // soon after the first.
    types("5");
    press(Qt::Key_Escape);
    waitForUser();
    EXPECT_EQ(opener.text(), "5");
    EXPECT_EQ(opener.escapes, 1);
}

// What was stored before the reading can't be given up halfway: then Esc is meant for what comes.
TEST_F(LongReadings, KeepEscWhereItCannotEndThem) {
    // Lets the double-click interval run out, or this Esc might be taken for the second one behind
    // an Esc of the test before.
    waitForUser(QApplication::doubleClickInterval() + 50);
    {
        const EscEndsReading reading;
        // With a changing batch counted, readsOn stays true in spite of Esc, and both keys are
        // kept for the field.
        ++sqlserver::changingBatches;
        press(Qt::Key_Escape);
        types("5");
        EXPECT_TRUE(sqlserver::readsOn());
    }
    activate(&opener);
    waitForUser();
    EXPECT_EQ(opener.escapes, 1);
    EXPECT_EQ(opener.text(), "5");
}

// He wanted it so: that is no error.
TEST_F(LongReadings, TellWhoeverGaveThemUpWithoutAnErrorBox) {
    try {
        // Caught by reference below, so the thrown type isn't sliced off and showError can still
        // tell it from an error.
        throw sqlserver::GivenUp();
    } catch (const std::exception& error) {
        showError(error);
    }
    EXPECT_EQ(services.alerts.size(), 1);
    EXPECT_EQ(services.errors, QStringList());
}
