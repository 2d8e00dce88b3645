// Pictures of the small windows in both reading directions and in dark, and the keys of the message box.
#include "dialogs/AlertCard.h"
#include "dialogs/MessageWindow.h"
#include "dialogs/WaitWindow.h"
#include "session/Session.h"
#include "shell/start/LoginWindow.h"
#include "support/ModalAnswers.h"
#include "support/OpenCompany.h"
#include "support/SerialPeer.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Theme.h"

#include <gtest/gtest.h>
#include <QEventLoop>
#include <QLineEdit>
#include <QScopedValueRollback>
#include <QScreen>
#include <QTimer>

namespace {

// The theme outlives a test, so the destructor puts the light one back after a test that chose
// dark.
class Windows : public testing::Test {
protected:
    Windows() { installLook(); }
    ~Windows() override { useTheme(false); }

    // The key is queued before ask() is called, because ask() doesn't return until the box is
    // closed. The last argument, 0, makes the first button the one that Return presses.
    int answerWith(int key, BoxButtons buttons) {
        ModalAnswers answers;
        answers.then("box", [=](QWidget&) { typeKey(key); });
        return MessageWindow().ask({}, QStringLiteral("؟"), BoxIcon::Question, buttons, 0);
    }
    OpenCompany company;
};

// Runs an event loop instead of sleeping, so that the timers of the box can fire meanwhile.
void waitFor(int milliseconds) {
    QEventLoop loop;
    QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
    loop.exec();
}

}  // namespace

// A key gives its own answer even where the box has a single button: N returns AnswerNo and Escape
// AnswerCancel from BoxButtons::One.
TEST_F(Windows, MessageBoxAnswersByLetterInBothKeyboards) {
    struct {
        int key;
        BoxButtons buttons;
        int answer;
    } const cases[] = {
        {Qt::Key_Y, BoxButtons::YesNo, AnswerYes},          {Qt::Key_N, BoxButtons::One, AnswerNo},
        {Qt::Key_Escape, BoxButtons::One, AnswerCancel},    {Qt::Key_Return, BoxButtons::YesNoCancel, AnswerYes},
        {Qt::Key_C, BoxButtons::YesNoCancel, AnswerCancel}, {Qt::Key_Minus, BoxButtons::YesNo, AnswerNo},
    };
    for (const auto& row : cases) EXPECT_EQ(answerWith(row.key, row.buttons), row.answer) << row.key;
    // Shortened for the test and put back at its end; the wait of 150 ms below is three times as
    // long.
    const QScopedValueRollback pause(MessageWindow::typingPauseMs, 50);
    ModalAnswers answers;
    answers.then("box", [](QWidget&) {
        typeText(QStringLiteral("د"));  // where N lies
        waitFor(150);                   // a letter answers once none has followed
    });
    EXPECT_EQ(MessageWindow().ask({}, {}, BoxIcon::Question, BoxButtons::YesNo, 0), AnswerNo);
}

// "f" and "Y" mean Yes; a typist passes further cells with Enter.
TEST_F(Windows, WhoeverTypesOnAnswersNoMessage) {
    const QScopedValueRollback pause(MessageWindow::typingPauseMs, 100);
    for (const char* typed : {"6260000000017", "ABC-12345", "flour", "Yoghurt", "7"}) {
        ModalAnswers answers;
        // The first wait outlasts the pause of 100 ms, so a word that begins with an answer letter
        // has had time to be taken for an answer. The three Returns follow each other without a
        // pause and must not press a button either. Only after another quiet 150 ms does Return
        // count, and it presses the second button, No.
        answers.then("box", [typed](QWidget& box) {
            typeText(QString::fromLatin1(typed));
            waitFor(150);
            for (int cells = 0; cells < 3; ++cells) typeKey(Qt::Key_Return);
            EXPECT_TRUE(box.isVisible()) << typed;
            waitFor(150);
            typeKey(Qt::Key_Return);
        });
        EXPECT_EQ(MessageWindow().ask({}, {}, BoxIcon::Question, BoxButtons::YesNo, 1), AnswerNo) << typed;
    }
}

TEST_F(Windows, LongQuestionsAreNeverCut) {
    ModalAnswers answers;
    answers.then("box", [](QWidget& window) {
        // Eight lines of text have to make the window taller than 202 pixels.
        EXPECT_GT(window.height(), 202);
        savePicture(&window, QStringLiteral("shell-message-long"));
        typeKey(Qt::Key_Escape);
    });
    const QString line = QStringLiteral(
        "این سند پس از ثبت دیگر تغییر نمی‌کند (شماره 12، مبلغ 1/250/000 ریال).\n");
    MessageWindow().ask(QStringLiteral("هشدار"), line.repeated(8), BoxIcon::Warning, BoxButtons::YesNoCancel, 3);
}

// Follows two cards of the main window through the windows that come to lie over it. A card
// chooses its place when it pops and again when another window becomes active, so the steps build
// on each other and their order matters.
TEST_F(Windows, ANoticeOverAFormLeavesItsKeysFreeAndStaysUntilItIsRead) {
    QWidget program;
    program.resize(1366, 738);
    activate(&program);
    QDialog form(&program);
    form.setModal(true);
    form.resize(program.size());
    activate(&form);
    // The flag tells the two apart: the card with false goes by itself, the one with true stays.
    AlertCard notice(&program, false), error(&program, true);
    notice.pop(QStringLiteral("ذخیره شد"), {});
    error.pop(QStringLiteral("این مشتری از سقف اعتبار خود گذشته است. ").repeated(4), {});
    for (const AlertCard* card : {&notice, &error})
        EXPECT_LT(program.mapFromGlobal(card->geometry().bottomLeft()).y(), 120);
    savePicture(&error, QStringLiteral("shell-notice-long"));
    QLineEdit search(&form);
    search.setGeometry(form.width() - 360, 42, 200, 22);
    search.show();
    // The field now lies at the top, where the card hung; popping it again makes it look for a
    // free place.
    error.pop(error.text(), {});
    EXPECT_FALSE(error.geometry().intersects(QRect(search.mapToGlobal(QPoint()), search.size())));
    {
        TZyStringGrid rows(&form);
        rows.setGeometry(0, 150, form.width(), 400);
        error.pop(error.text(), {});
        EXPECT_GT(error.pos().y(), rows.mapToGlobal(QPoint(0, 200)).y());  // the next party is typed above the rows
    }
    // Waits the full 4.5 seconds for something that must not happen. The same wait gives the short
    // notice its time to go.
    EXPECT_FALSE(eventually([&] { return !error.isVisible(); }, 4500));
    EXPECT_FALSE(notice.isVisible());
    form.hide();
    activate(&program);
    EXPECT_GT(program.mapFromGlobal(error.pos()).y(), 500);  // and not over the main window's menu
    form.setModal(false);                                    // some forms leave the main window free
    activate(&form);
    EXPECT_FALSE(error.isVisible());  // it would lie on the title of a window that it isn't about
    error.pop(error.text(), {});
    EXPECT_LT(program.mapFromGlobal(error.pos()).y(), 120);
    QDialog preview(&form);
    // Set before the preview is activated, since the card moves at that moment without being
    // popped again.
    preview.setProperty(AlertCard::toolsAbove, true);
    preview.setModal(true);
    preview.resize(program.size());
    activate(&preview);
    EXPECT_GT(program.mapFromGlobal(error.pos()).y(), 500);  // its tools lie where the card hung
}

TEST_F(Windows, WaitBoxClosesItselfAtItsMaximum) {
    WaitWindow wait;
    wait.open(500);
    wait.step(312, QStringLiteral("کنترل فاکتورها با اسناد"));
    savePicture(&wait, QStringLiteral("shell-wait"));
    // A step past the maximum leaves the box open; 500 of 500 closes it.
    wait.step(501, {});
    EXPECT_TRUE(wait.isVisible());
    wait.step(500, {});
    EXPECT_FALSE(wait.isVisible());
}

TEST_F(Windows, ReadInEnglishAndInDark) {
    // Language, direction and texts go into the session before the log-in window is built further
    // down.
    session().CurrentLanguageId = 2;
    session().BiDiModeText = QStringLiteral("LeftToRight");
    session().MessageTexts.fill({});
    useTheme(true);
    ModalAnswers answers;
    answers.then("log-in", [](QWidget& window) {
        savePicture(&window, QStringLiteral("shell-login-english-dark"));
        EXPECT_TRUE(window.screen()->availableGeometry().contains(window.geometry())) << "it hangs off a small screen";
        typeKey(Qt::Key_Escape);
    });
    // Escape ends the log-in without a user, hence false.
    EXPECT_FALSE(LoginWindow().logInUser());
}
