// From the first command on a new installation to the closed program, by keyboard.
#include "catalog/BookLanguage.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/PasswordHash.h"
#include "dialogs/MessageWindow.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "shell/phone/Caller.h"
#include "shell/start/LoginWindow.h"
#include "shell/start/ProgramStart.h"
#include "shell/window/MainWindow.h"
#include "shell/window/RibbonBar.h"
#include "shell/window/TileBoard.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"
#include "toolkit/table/ZyColumnList.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QCheckBox>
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

// The literals hold Persian and Arabic letters in UTF-8, which fromLatin1() would break into
// single bytes.
QString text(const char* utf8) {
    return QString::fromUtf8(utf8);
}

// Selecting everything first makes the typed text replace what an earlier attempt left in the
// field.
void retype(QLineEdit* edit, const QString& value) {
    edit->setFocus();
    edit->selectAll();
    typeText(value);
    typeKey(Qt::Key_Return);
}

// Only builds the step; the typing happens once the window is up. The pointers are captured as
// they are, so they must be string literals, which live as long as the program. A window of
// another type makes the cast throw instead of receiving the keys.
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

// Recognises a refusal by its colour, so it works in any language. A label in the danger colour
// with no text does not count, since it tells the user nothing.
bool isRefused(const QWidget& window) {
    return std::ranges::any_of(window.findChildren<QLabel*>(), [](const QLabel* label) {
        return label->palette().color(QPalette::WindowText) == theme().danger && !label->text().isEmpty();
    });
}

// An empty answer presses Return alone and so accepts what the field already holds. The answers go
// to whichever field has the focus, so their order must be that of the form.
void typeAnswers(std::initializer_list<const char*> answers) {
    for (const char* answer : answers) {
        typeText(text(answer));
        typeKey(Qt::Key_Return);
    }
}

bool says(const QWidget& window, const QString& words) {
    return std::ranges::any_of(window.findChildren<QLabel*>(),
                               [&](const QLabel* label) { return label->text().contains(words); });
}

// Enter walks through what can be typed, and stays where an answer is missing or wrong; Tab reaches the tick.
void fillFirstStart(QWidget& window) {
    // The form is still empty, so this Return must not move on; otherwise all the answers below
    // would land one field too far.
    typeKey(Qt::Key_Return);  // that was meant for the list of languages
    // A Gregorian year is refused for Persian books, and the cursor stays there: the next list
    // starts with the year again.
    typeAnswers({"لوازم‌التحریر بهار", "2026"});
    EXPECT_TRUE(isRefused(window));
    typeAnswers({"۱۴۰۵", "", "سارا", "سارا"});  // as a Persian keyboard writes the year
    EXPECT_TRUE(isRefused(window));
    typeAnswers({"سارا احمدی", "سارا احمدی"});
    EXPECT_TRUE(isRefused(window)) << "the name is the password";
    // The repetition differs from the password in its last character, so only that field has to be
    // typed again.
    typeAnswers({"سارا", "O'Neil 5", "O'Neil 6"});
    savePicture(&window, QStringLiteral("shell-first-start-refused"));
    EXPECT_TRUE(isRefused(window));
    // No Return follows: the refusal has to vanish with the typing itself.
    typeText(text("O'Neil 5"));  // the wrong answer is chosen whole
    EXPECT_FALSE(isRefused(window));
    auto& tick = *window.findChild<QCheckBox*>();
    while (!tick.hasFocus()) typeKey(Qt::Key_Tab);
    typeKey(Qt::Key_Space);
    EXPECT_TRUE(tick.isChecked() && says(window, text("«سارا»")));
    savePicture(&window, QStringLiteral("shell-first-start"));
    for (int answers = 4; answers > 0; --answers) typeKey(Qt::Key_Return);
}

// Joins two settings into one string to compare both at once, such as "0 0" here, "3 3" for the
// Kuwaiti dinar and "2 2" for the dirham.
QString decimalsOfMoney() {
    return DmHesab().DicValue(text("RoundFactor")) + u' ' + DmHesab().DicValue(text("RoundSanad"));
}

// What somebody chooses from who began in another language.
QStringList starterNames() {
    QStringList names;
    // The second word of each pair begins the name column, which need not match the table: the
    // rows of SubjectF are read from SubjectName.
    const std::pair<const char*, const char*> tables[] = {{"Subject", "Subject"},
                                                          {"SubjectF", "Subject"},
                                                          {"SubjectFree", "SubjectFree"},
                                                          {"Material", "Material"},
                                                          {"AnbarCol", "AnbarCol"}};
    for (const auto& [table, prefix] : tables) {
        TZyQuery rows = companyQuery();
        for (rows.ExecSQL(sql("Select * From %i", table)); !rows.atEnd(); rows.next()) {
            names << rows.text(QString(prefix) + "Name") << rows.text(u"FullName") << rows.text(u"ParentName");
            // Reads NLevel0 to NLevel7, so the names of the levels above a row are checked along
            // with its own.
            for (int level = 0; level < 8; ++level) names << rows.text(QStringLiteral("NLevel%1").arg(level));
        }
    }
    // These two starter names stand outside the tables above: one in a column of its own, the
    // other in the settings.
    return names << companyQuery().ExecSQL("Select DefaultRow From MaterialDetail", "DefaultRow")
                 << DmHesab().DicValue("DefaultAnbarName");
}

// Gives each test a program that was never started, with its data in a temporary folder. The state
// is global, so it is reset both before a test and after it.
class FirstDay : public testing::Test {
protected:
    FirstDay() {
        resetProgramState();
        setDataRoot(folder.path());
        // From here on the global services point into this object, so they may not outlive it.
        services().messages = &boxes;
        installLook();
    }
    // The body runs before the members are destroyed, so the services let go of the message boxes
    // while these still exist.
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
    // A queue of steps, taken in order by the modal windows as they appear. A call that opens such
    // a window returns only after it closes, so its steps must be queued beforehand.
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
            EXPECT_TRUE(dynamic_cast<LoginWindow&>(window).passwordEdit()->hasFocus());  // nobody reads what comes next
            tryLogin("سارا", "O'Neil 5")(window);
        });
    ASSERT_TRUE(opening.logInUser());
    EXPECT_EQ(session().CurrentUserFullName, text("سارا"));
    const QString hash = mainQuery().ExecSQLScaler(text("Select U2 From Users Where U11=101"), text("U2"));
    // The column must hold a hash and not the password as it was typed.
    EXPECT_TRUE(isPasswordHash(hash));
    // Looking for the hash in the raw bytes of the backup proves that it was made after the first
    // user had been stored. The path is written with a backslash and has to be mapped to the data
    // folder first.
    QFile copy(mappedPath(text("CashFiles\\MainCatalog.bak")));
    EXPECT_TRUE(copy.open(QIODevice::ReadOnly) && copy.readAll().contains(hash.toLatin1()));  // with its owner

    answers.then("working date", pressEnter("shell-date"));
    ASSERT_TRUE(opening.askWorkingDate());
    EXPECT_EQ(session().WorkingDate.size(), 10);

    opening.openMainWindow();
    MainWindow& window = *opening.window();
    // The year was typed in Persian digits and must arrive here in Latin ones.
    EXPECT_EQ(session().ActiveYear, text("1405"));
    EXPECT_TRUE(DmHesab().isOpen());
    EXPECT_EQ(DmHesab().DicValue(text("CorporationName")), text("لوازم‌التحریر بهار"));
    EXPECT_EQ(DmHesab().DicValue(text("VatPercent")), text("10"));
    EXPECT_EQ(decimalsOfMoney(), text("0 0"));
    EXPECT_FALSE(window.startMenu()->isEmpty());
    EXPECT_FALSE(window.board()->tiles().isEmpty());
    // Leaves a maximised state first, so that the size set next is the one in the picture.
    window.showNormal();
    window.resize(1366, 738);
    activate(&window);
    savePicture(&window, QStringLiteral("shell-main"));

    typeKey(Qt::Key_Backtab, Qt::ShiftModifier);  // from the first card back to the ribbon, where Enter presses, too
    EXPECT_TRUE(dynamic_cast<QToolButton*>(QApplication::focusWidget()));
    // Passes over buttons that have a menu, because Return would open the menu and not the list
    // whose filter is awaited below. If the focus leaves the tool buttons for another widget, the
    // cast throws and ends the walk.
    while (dynamic_cast<QToolButton&>(*QApplication::focusWidget()).defaultAction()->menu())
        typeKey(Qt::Key_Backtab, Qt::ShiftModifier);
    // Queued before Return is pressed, since the filter opens within that key press. Escape leaves
    // it without choosing anything.
    answers.then("the filter of a list", [](QWidget&) { typeKey(Qt::Key_Escape); });
    typeKey(Qt::Key_Return);

    // The answer N closes the program without a backup; the Arabic test takes the other way.
    answers.then("closing question", [](QWidget& question) {
        savePicture(&question, QStringLiteral("shell-closing"));
        typeKey(Qt::Key_N);
    });
    EXPECT_TRUE(window.close());
    EXPECT_EQ(mainQuery().ExecSQLScaler(text("Select U9 From Users Where U11=101"), text("U9")), text("False"));
}

TEST_F(FirstDay, ReadsInEnglish) {
    qputenv("LC_MONETARY", "ar_KW.UTF-8");  // the desktop's language is another one than its region's
    // LC_ALL overrides every other locale variable, so LC_MONETARY has no effect until it is
    // removed. The old value is kept to be put back further down.
    const QByteArray language = qgetenv("LC_ALL");
    qunsetenv("LC_ALL");
    ModalAnswers answers;
    ProgramStart opening({});
    ASSERT_TRUE(opening.prepareServer());
    answers
        .then("language",
              [](QWidget& window) {
                  // Read before the key is pressed, because the same button changes its text with
                  // the chosen row.
                  const QString persian = window.findChild<QPushButton*>()->text();
                  typeKey(Qt::Key_Down);  // the buttons speak the language of the row
                  EXPECT_NE(window.findChild<QPushButton*>()->text(), persian);
                  typeKey(Qt::Key_Return);
              })
        .then("first start",
              [](QWidget& window) {
                  EXPECT_EQ(window.findChild<QLineEdit*>()->font().family(), text("Suite Latin"));
                  savePicture(&window, QStringLiteral("shell-first-start-english"));
                  // The tag and the ampersand in the company's name show later whether it is
                  // displayed as typed. The two empty answers accept the suggested year and
                  // currency, so the currency comes from the region set above.
                  typeAnswers({"<h1>Bahar & Sons", "", "", "Sara", "pass1234", "pass1234"});
              })
        .then("log-in", tryLogin("Sara", "pass1234"))
        .then("working date", pressEnter("shell-date-english"));
    ASSERT_TRUE(opening.logInUser() && opening.askWorkingDate());
    // Changed before the main window opens, so that the window starts with the new definition.
    mainQuery().RunSQL(
        text("Update Objects Set ChkUser=1,LoadEvent='ShowDoreh',Background='11' Where Name='TradeMenu'"));
    setMarker(Marker::MaintenanceOffDrive);
    opening.openMainWindow();
    MainWindow& window = *opening.window();
    EXPECT_TRUE(window.windowTitle().startsWith(text("Trade and accounts - <h1>")));
    EXPECT_EQ(DmHesab().DicValue(text("BooksLanguage")), text("2"));
    // The Kuwaiti dinar is divided into 1000 fils, hence three decimals in both settings.
    EXPECT_EQ(decimalsOfMoney(), text("3 3"));
    EXPECT_EQ(moneyName(), text("KWD"));
    // Both settings must hold exactly the name of the base currency's row, or the lists would not
    // find it.
    for (const char* option : {"Rial", "FRial"})  // in lists the base currency is known by it
        EXPECT_EQ(
            companyQuery().ExecSQLScaler("Select ExchangeName From ExchangeBasic Where BaseCurrency=1", "ExchangeName"),
            DmHesab().DicValue(text(option)));
    qunsetenv("LC_MONETARY");
    qputenv("LC_ALL", language);
    const QStringList names = starterNames();
    // Without this the next check would also pass on an empty list.
    EXPECT_GT(names.size(), 1000);
    // The range is the Arabic block of Unicode, which also holds the additional Persian letters,
    // so one name left untranslated is enough to fail.
    EXPECT_EQ(names.filter(QRegularExpression(QStringLiteral("[\\x{600}-\\x{6FF}]"))), QStringList());
    // Takes the place of the edit window: it fills in the name and reports the record as accepted,
    // so registering the caller needs no step in the queue.
    services().editRecord = [](const QString&, TZyColumnList& record, TFormMode) {
        record.setItemByField(u"SubjectName", QStringLiteral("Caller"));
        return true;
    };
    EXPECT_TRUE(registerContact({.books = {}, .number = text("02112345678")}).startsWith(text("103")));  // "Customers"
    for (const QLabel* label : window.findChildren<QLabel*>()) {
        if (label->text().contains(text("<h1>"))) {
            // By default a QLabel guesses the format from its text and would render the tag as a
            // heading, so the labels with the company's name must be set to plain text.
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
    // Matches letters that Persian uses and Arabic does not, including the Persian forms of kaf
    // and yeh, or two Latin letters in a row. A single Latin letter is let through.
    static const QRegularExpression foreign(QStringLiteral("[پچژگکی]|[A-Za-z]{2}"));
    // Gathers the title, the labels and the buttons of a window and expects no foreign letters in
    // them. A text with a slash is excused, as paths and the like need not be Arabic.
    const auto isArabic = [](QWidget& window, const char* picture) {
        savePicture(&window, QString::fromLatin1(picture));
        QStringList words{window.windowTitle()};
        // Labels may hold markup, whose tag names would count as Latin words, so only the text the
        // reader sees is kept.
        for (const QLabel* label : window.findChildren<QLabel*>())
            words << QTextDocumentFragment::fromHtml(label->text()).toPlainText();
        for (const QAbstractButton* button : window.findChildren<QAbstractButton*>()) words << button->text();
        for (const QString& word : words)
            EXPECT_FALSE(word.contains(foreign) && !word.contains(u'/')) << picture << ": " << qUtf8Printable(word);
    };
    ModalAnswers answers;
    ProgramStart opening({});
    ASSERT_TRUE(opening.prepareServer());
    // The digit alone chooses the third language and closes the window; no Return follows.
    answers.then("language", [](QWidget&) { typeKey(Qt::Key_3); })
        .then("first start",
              [&](QWidget& window) {
                  isArabic(window, "shell-first-start-arabic");
                  // The empty answer keeps the suggested year, but the currency is typed, so its
                  // name and its two decimals can be checked below.
                  typeAnswers({"متجر الربيع", "", "درهم", "سارة", "pass1234", "pass1234"});
              })
        .then("log-in",
              [&](QWidget& window) {
                  isArabic(window, "shell-login-arabic");
                  // A wrong password on purpose, to bring up the refusal and read its words as
                  // well.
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
    EXPECT_EQ(DmHesab().DicValue(text("BooksLanguage")), text("3"));
    EXPECT_EQ(decimalsOfMoney(), text("2 2"));
    EXPECT_EQ(moneyName(), text("درهم"));
    // The whole set of starter names must be free of Persian letters, which look much like Arabic
    // ones and are easily missed by eye.
    EXPECT_EQ(starterNames().filter(foreign), QStringList());
    // Three windows for one close(): Y leads to the backup, Escape gives it up, and the question
    // comes back because nothing was saved. Only the N then lets the program close.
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
