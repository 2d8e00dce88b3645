// From the first command on a new installation to the closed program, by keyboard.
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/PasswordHash.h"
#include "dialogs/MessageWindow.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "shell/start/LoginWindow.h"
#include "shell/start/ProgramStart.h"
#include "shell/window/MainWindow.h"
#include "shell/window/RibbonBar.h"
#include "shell/window/TileBoard.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QRegularExpression>
#include <QTabBar>
#include <QTemporaryDir>
#include <QTextDocumentFragment>
#include <QToolButton>

#include <gtest/gtest.h>

namespace {

QString text(const char* utf8) {
    return QString::fromUtf8(utf8);
}

void retype(QLineEdit* edit, const QString& value) {
    edit->setFocus();
    edit->selectAll();
    typeText(value);
    typeKey(Qt::Key_Return);
}

ModalAnswers::Step tryLogin(const char* user, const char* password) {
    return [=](QWidget& window) {
        auto& login = dynamic_cast<LoginWindow&>(window);
        retype(login.userEdit(), text(user));
        retype(login.passwordEdit(), text(password));
    };
}

ModalAnswers::Step pressEnter(const char* picture) {
    return [=](QWidget& window) {
        savePicture(&window, QString::fromLatin1(picture));
        typeKey(Qt::Key_Return);
    };
}

// Enter walks through the fields; the shop, its year, the tick for value-added tax, the owner and his password.
void fillFirstStart(QWidget& window) {
    typeText(text("لوازم‌التحریر بهار"));
    typeKey(Qt::Key_Return);
    typeKey(Qt::Key_A, Qt::ControlModifier);
    typeText(text("۱۴۰۵"));  // as a Persian keyboard writes it
    typeKey(Qt::Key_Return);
    typeKey(Qt::Key_Space);
    typeKey(Qt::Key_Return);
    typeText(text("سارا"));
    typeKey(Qt::Key_Return);
    typeText(text("O'Neil 5"));
    typeKey(Qt::Key_Return);
    typeText(text("O'Neil 6"));
    typeKey(Qt::Key_Return);
    savePicture(&window, QStringLiteral("shell-first-start-refused"));
    const auto isRefused = [&] {
        return std::ranges::any_of(window.findChildren<QLabel*>(), [](const QLabel* label) {
            return label->palette().color(QPalette::WindowText) == theme().danger && !label->text().isEmpty();
        });
    };
    EXPECT_TRUE(isRefused());
    typeText(text("O'Neil 5"));  // the wrong answer is chosen whole
    EXPECT_FALSE(isRefused());
    savePicture(&window, QStringLiteral("shell-first-start"));
    typeKey(Qt::Key_Return);
}

class FirstDay : public testing::Test {
protected:
    FirstDay() {
        resetProgramState();
        setDataRoot(folder.path());
        services().messages = &boxes;
        installLook();
    }
    ~FirstDay() override {
        services() = silentServices();
        resetProgramState();
        installLook();
    }

    QTemporaryDir folder;
    MessageBoxService boxes;
};

}  // namespace

TEST_F(FirstDay, LeadsFromTheFirstStartToTheClosedProgram) {
    ModalAnswers answers;
    ProgramStart opening({});
    ASSERT_TRUE(opening.prepareServer());

    answers.then("language", pressEnter("shell-language"))
        .then("first start", fillFirstStart)
        .then("wrong password", tryLogin("سارا", "O'Neil 6"))
        .then("refusal", pressEnter("shell-message"))
        .then("name that tries to be a statement", tryLogin("' or 1=1 --", "' or 1=1 --"))
        .then("second refusal", pressEnter("shell-message"))
        .then("right password", [](QWidget& window) {
            savePicture(&window, QStringLiteral("shell-login"));
            tryLogin("سارا", "O'Neil 5")(window);
        });
    ASSERT_TRUE(opening.logInUser());
    EXPECT_EQ(session().CurrentUserFullName, text("سارا"));
    const QString hash = mainQuery().ExecSQLScaler(text("Select U2 From Users Where U11=101"), text("U2"));
    EXPECT_TRUE(isPasswordHash(hash));
    QFile copy(mappedPath(text("CashFiles\\MainCatalog.bak")));
    EXPECT_TRUE(copy.open(QIODevice::ReadOnly) && copy.readAll().contains(hash.toLatin1()));  // with its owner

    answers.then("working date", pressEnter("shell-date"));
    ASSERT_TRUE(opening.askWorkingDate());
    EXPECT_EQ(session().WorkingDate.size(), 10);

    opening.openMainWindow();
    MainWindow& window = *opening.window();
    EXPECT_EQ(session().ActiveYear, text("1405"));
    EXPECT_TRUE(DmHesab().isOpen());
    EXPECT_EQ(DmHesab().DicValue(text("CorporationName")), text("لوازم‌التحریر بهار"));
    EXPECT_EQ(DmHesab().DicValue(text("VatPercent")), text("10"));
    EXPECT_FALSE(window.startMenu()->isEmpty());
    EXPECT_FALSE(window.board()->tiles().isEmpty());
    window.showNormal();
    window.resize(1366, 738);
    activate(&window);
    savePicture(&window, QStringLiteral("shell-main"));

    typeKey(Qt::Key_Backtab, Qt::ShiftModifier);  // from the first card back to the ribbon, where Enter presses, too
    EXPECT_TRUE(dynamic_cast<QToolButton*>(QApplication::focusWidget()));
    while (dynamic_cast<QToolButton&>(*QApplication::focusWidget()).defaultAction()->menu())
        typeKey(Qt::Key_Backtab, Qt::ShiftModifier);
    answers.then("the filter of a list", [](QWidget&) { typeKey(Qt::Key_Escape); });
    typeKey(Qt::Key_Return);

    answers.then("closing question", [](QWidget& question) {
        savePicture(&question, QStringLiteral("shell-closing"));
        typeKey(Qt::Key_N);
    });
    EXPECT_TRUE(window.close());
    EXPECT_EQ(mainQuery().ExecSQLScaler(text("Select U9 From Users Where U11=101"), text("U9")), text("False"));
}

TEST_F(FirstDay, ReadsInEnglish) {
    ModalAnswers answers;
    ProgramStart opening({});
    ASSERT_TRUE(opening.prepareServer());
    answers
        .then("language",
              [](QWidget& window) {
                  const QString persian = window.findChild<QPushButton*>()->text();
                  typeKey(Qt::Key_Down);  // the buttons speak the language of the row
                  EXPECT_NE(window.findChild<QPushButton*>()->text(), persian);
                  typeKey(Qt::Key_Return);
              })
        .then("first start",
              [](QWidget& window) {
                  EXPECT_EQ(window.findChild<QLineEdit*>()->font().family(), text("Suite Latin"));
                  savePicture(&window, QStringLiteral("shell-first-start-english"));
                  for (const char* answer : {"<h1>Bahar & Sons", "", "", "Sara", "pass1234", "pass1234"}) {
                      typeText(text(answer));
                      typeKey(Qt::Key_Return);
                  }
              })
        .then("log-in", tryLogin("Sara", "pass1234"))
        .then("working date", pressEnter("shell-date-english"));
    ASSERT_TRUE(opening.logInUser() && opening.askWorkingDate());
    mainQuery().RunSQL(
        text("Update Objects Set ChkUser=1,LoadEvent='ShowDoreh',Background='11' Where Name='TradeMenu'"));
    setMarker(Marker::MaintenanceOffDrive);
    opening.openMainWindow();
    MainWindow& window = *opening.window();
    EXPECT_TRUE(window.windowTitle().startsWith(text("Trade and accounts - <h1>")));
    for (const QLabel* label : window.findChildren<QLabel*>()) {
        if (label->text().contains(text("<h1>"))) {
            EXPECT_EQ(label->textFormat(), Qt::PlainText);
        }
    }
    EXPECT_EQ(session().ReadingPeriod, text("1"));
    window.showNormal();
    window.resize(1366, 738);
    activate(&window);
    savePicture(&window, QStringLiteral("shell-main-english"));
}

TEST_F(FirstDay, ReadsInArabic) {
    static const QRegularExpression foreign(QStringLiteral("[پچژگکی]|[A-Za-z]{2}"));
    const auto isArabic = [](QWidget& window, const char* picture) {
        savePicture(&window, QString::fromLatin1(picture));
        QStringList words{window.windowTitle()};
        for (const QLabel* label : window.findChildren<QLabel*>())
            words << QTextDocumentFragment::fromHtml(label->text()).toPlainText();
        for (const QAbstractButton* button : window.findChildren<QAbstractButton*>()) words << button->text();
        for (const QString& word : words)
            EXPECT_FALSE(word.contains(foreign) && !word.contains(u'/')) << picture << ": " << qUtf8Printable(word);
    };
    ModalAnswers answers;
    ProgramStart opening({});
    ASSERT_TRUE(opening.prepareServer());
    answers.then("language", [](QWidget&) { typeKey(Qt::Key_3); })
        .then("first start",
              [&](QWidget& window) {
                  isArabic(window, "shell-first-start-arabic");
                  for (const char* answer : {"متجر الربيع", "", "", "سارة", "pass1234", "pass1234"}) {
                      typeText(text(answer));
                      typeKey(Qt::Key_Return);
                  }
              })
        .then("log-in",
              [&](QWidget& window) {
                  isArabic(window, "shell-login-arabic");
                  tryLogin("سارة", "pass2")(window);
              })
        .then("refusal",
              [&](QWidget& window) {
                  isArabic(window, "shell-refusal-arabic");
                  typeKey(Qt::Key_Return);
              })
        .then("log-in again", tryLogin("سارة", "pass1234"))
        .then("working date", [&](QWidget& window) {
            isArabic(window, "shell-date-arabic");
            typeKey(Qt::Key_Return);
        });
    ASSERT_TRUE(opening.logInUser() && opening.askWorkingDate());
    EXPECT_EQ(session().CurrentUserFullName, text("سارة"));
    opening.openMainWindow();
    MainWindow& window = *opening.window();
    window.showNormal();
    window.resize(1366, 738);
    activate(&window);
    isArabic(window, "shell-main-arabic");
    answers
        .then("closing question",
              [&](QWidget& question) {
                  isArabic(question, "shell-closing-arabic");
                  typeKey(Qt::Key_Y);
              })
        .then("backup",
              [&](QWidget& backup) {
                  isArabic(backup, "shell-backup-arabic");
                  typeKey(Qt::Key_Escape);
              })
        .then("closing question, since there is no backup", [](QWidget&) { typeKey(Qt::Key_N); });
    EXPECT_TRUE(window.close());
}
