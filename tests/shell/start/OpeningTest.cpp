// Starts without a person at the keyboard, and installations that name a server elsewhere.
#include "admin/users/Users.h"
#include "catalog/Definition.h"
#include "catalog/OwnQueries.h"
#include "shell/start/ProgramStart.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/Languages.h"
#include "catalog/menus/Menus.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "shell/start/Arguments.h"
#include "shell/start/FirstStart.h"
#include "shell/start/Login.h"
#include "shell/start/ServerHost.h"
#include "shell/window/BottomBar.h"
#include "shell/window/MainWindow.h"
#include "support/FakeServices.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Scrambler.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QDir>
#include <QLineEdit>
#include <QMenu>
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

// Fixture in which a test works on a data folder of its own. FakeServices collects the messages
// the program would show and hands out the answers lined up for them.
class OpeningTest : public testing::Test {
protected:
    // The members are built before this body runs, so the folder exists when it becomes the data
    // root. A test gets no databases yet: those appear with its first prepareServer().
    OpeningTest() {
        resetProgramState();
        setDataRoot(folder.path());
    }
    // Needs a prepared server, which is why callers write it after prepareServer() in the same &&
    // chain. It acts as user 101 while saving and leaves that id in the session, so callers pass
    // the returned id on to logIn() before they look at any rights.
    static int addSeller() {
        session().CurrentUserId = 101;
        User seller = readUser(0);
        seller.name = "sara";
        seller.newPassword = "till";
        seller.rights = rightsOfPattern(RightsPattern::Seller);
        return saveUser(seller);
    }
    // Asks anew at each call, so the answer belongs to whoever is logged in at that moment.
    static TUserAccess rightsOn(const char* name) { return DmLocal().GetUserAccess(definition(name)->ObjectId); }

    QTemporaryDir folder;
    FakeServices asked;
};

}  // namespace

TEST_F(OpeningTest, ADamagedMainCatalogComesBackFromTheCopyOfItsLastGoodStart) {
    const auto userPicture = [] { return mainQuery().ExecSQLScaler("Select U14 From Users Where U11=101", "U14"); };
    {
        // The braces end this program before the next one starts, so that two never hold the
        // databases at once.
        ProgramStart first({});
        ASSERT_TRUE(first.prepareServer());
        mainQuery().RunSQL("Update Users Set U14='mine' Where U11=101");
        // The damage is reported further down in this language, although the session is put back
        // to language 1 before those starts.
        chooseLanguage(programLanguages().at(1));
        // With the copy gone, the one used below can only come from the second start, and so it
        // must hold 'mine'.
        QFile::remove(mappedPath("CashFiles\\MainCatalog.bak"));
    }
    {
        ASSERT_TRUE(ProgramStart({}).prepareServer());
    }
    const QDir data(ServerHost::databaseFolder());
    // The copy holds the same users as the catalog, so it must not be open to more accounts than
    // the catalog is.
    EXPECT_EQ(QFile::permissions(mappedPath("CashFiles\\MainCatalog.bak")),
              QFile::permissions(data.filePath("VOK_data.mdf")));
    // Here -1 leaves the file missing, 0 makes it empty and 9000 fills it with bytes that are no
    // database.
    for (const int size : {-1, 0, 9000}) {
        QFile file(data.filePath("VOK_data.mdf"));
        ASSERT_TRUE(file.remove());
        // For -1 the condition stops before open(), which would otherwise create the file.
        if (size >= 0 && file.open(QIODevice::WriteOnly)) file.write(QByteArray(size, 'x'));
        file.close();
        session().CurrentLanguageId = 1;  // as a new program has it
        ProgramStart next({});
        ASSERT_TRUE(next.prepareServer());
        EXPECT_EQ(userPicture(), "mine") << size;
        EXPECT_TRUE(asked.messages.last().contains("The file of users")) << asked.messages.last().toStdString();
    }
    // Three rounds leave two files: the empty one and the rubbish are put aside, while the missing
    // one left nothing to keep.
    EXPECT_EQ(data.entryList({"*.damaged-*"}).size(), 2);
}

TEST_F(OpeningTest, WhatAReplacedMainCatalogStillHeldIsKeptBesideIt) {
    {
        ASSERT_TRUE(ProgramStart({}).prepareServer());
    }
    {
        // The copy was made when this start found the catalog in order, before the change below.
        // The new text therefore exists in the catalog alone.
        ProgramStart today({});
        ASSERT_TRUE(today.prepareServer());
        // Dropping a table the start relies on makes a catalog that still opens as a database but
        // counts as damaged.
        mainQuery().RunSQL("Update Users Set U14='typed today' Where U11=101 Drop Table Language");
    }
    {
        ASSERT_TRUE(ProgramStart({}).prepareServer());
    }
    const QDir data(ServerHost::databaseFolder());
    const QStringList kept = data.entryList({"VOK_data.mdf.damaged-*"});
    ASSERT_FALSE(kept.isEmpty());
    QFile file(data.filePath(kept.first()));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    // Searching the raw bytes shows that the text is still in the file without having to open a
    // catalog that lacks a table.
    EXPECT_TRUE(file.readAll().contains("typed today"));
}

TEST_F(OpeningTest, AMainCatalogThatCantBeOpenedIsNotTakenForDamaged) {
    {
        ASSERT_TRUE(ProgramStart({}).prepareServer());
    }
    const QString catalog = ServerHost::databaseFolder() + "/VOK_data.mdf";
    // A folder of the same name stands in for a file that can't be opened. It fails whatever
    // rights the account running the test has.
    ASSERT_TRUE(QFile::remove(catalog) && QDir().mkpath(catalog));
    // Returning and throwing are both accepted here. What counts is checked afterwards: the folder
    // was neither moved away nor replaced, and nobody was told of any damage.
    try {
        ProgramStart({}).prepareServer();
    } catch (const sqlserver::Error&) {  // whoever reads it first tells why
    }
    EXPECT_TRUE(QFileInfo(catalog).isDir());
    EXPECT_TRUE(asked.messages.isEmpty());
}

TEST_F(OpeningTest, UnattendedStartsWorkAsTheNamedUserOnly) {
    ProgramStart opening({QStringLiteral("Execute"), QStringLiteral("TradeMenu"), QStringLiteral("VOKSimple")});
    ASSERT_TRUE(opening.prepareServer());
    // User names are stored scrambled with the installation's key, so a plain 'robot' in U1 would
    // not be found at the log-in.
    mainQuery().RunSQL(sql("Update Users Set U1=%s, U2='x' Where U11=101",
                           ScrambleText(QStringLiteral("robot"), setting(Setting::CipherKey))));
    {
        // These answers end with the block, so that the Escape can't serve a later window.
        ModalAnswers answers;
        answers.then("log-in", [](QWidget&) { typeKey(Qt::Key_Escape); });
        EXPECT_FALSE(opening.logInUser());  // nobody is named: the log-in asks
    }
    // Written with a capital although the stored name is 'robot': letter case makes no difference.
    setSetting(Setting::UnattendedUser, QStringLiteral("Robot"));
    // No answer is lined up, because from here on no step may open a window that waits for a
    // person.
    ModalAnswers nothingAsked;
    EXPECT_TRUE(opening.logInUser());
    EXPECT_EQ(session().CurrentUserId, 101);
    EXPECT_FALSE(messageText(3).isEmpty());
    EXPECT_TRUE(opening.askWorkingDate());
    EXPECT_EQ(session().WorkingDate, session().TodayPersianDate);
    {
        // The rollback restores the reading direction at the end of the block, so the main window
        // opens with the session as it was.
        const QScopedValueRollback english(session().BiDiModeText, QStringLiteral("LeftToRight"));
        EXPECT_TRUE(opening.askWorkingDate());
        EXPECT_EQ(session().WorkingDate, session().TodayPersianDate);  // the books' calendar, in any language
    }
    // Carries out the arguments given to the constructor, which is why the books are open straight
    // afterwards.
    opening.openMainWindow();
    MainWindow& window = *opening.window();
    EXPECT_TRUE(DmHesab().isOpen());
    EXPECT_TRUE(rightsOn("SaleInvoice").CanInsert);
    // The supervisor flag is withheld from an unattended session. Sales can still be entered, but
    // the forms listed below, which change users, options or the program itself, stay closed.
    EXPECT_EQ(session().CurrentUserSupervisor, 0);  // though the named user is one
    for (const char* closed : {"Users", "Options", "FormWizard", "ReportWizard", "FrmReference"})
        EXPECT_FALSE(rightsOn(closed).CanView) << closed;
    // Closing must work without a question too, since there is nobody to answer it.
    window.ActionForm(QStringLiteral("CloseProgram"), {}, {}, {});
    EXPECT_FALSE(window.isVisible());
    EXPECT_TRUE(asked.messages.isEmpty());
}

TEST_F(OpeningTest, NeverOpensTheWrongBooks) {
    // The marker names an instance on another machine. Starting on local databases instead would
    // show the user books that are not the ones meant.
    setMarker(Marker::ServerInstance, QStringLiteral("SERVER7\\Books\n"));
    ProgramStart opening({});
    EXPECT_FALSE(opening.prepareServer());
    ASSERT_EQ(asked.messages.size(), 1);
    EXPECT_TRUE(asked.messages[0].contains(QStringLiteral("SERVER7\\Books")));
    // The refusal has to come before anything is created, or an empty set of databases would be
    // left behind and could later pass for the real one.
    EXPECT_FALSE(QFileInfo::exists(folder.filePath(QStringLiteral("databases"))));
}

TEST_F(OpeningTest, ASecondFirstStartDoesNotReplaceTheOwner) {
    ProgramStart opening({});
    ASSERT_TRUE(opening.prepareServer());
    // The first start turns user 101 into the owner. Once that is done, the same call returns
    // false and leaves the name and password as they are.
    EXPECT_TRUE(applyFirstStart({"Shop", "1405", "GBP", "owner", "first"}));
    EXPECT_FALSE(applyFirstStart({"Other", "1399", "USD", "thief", "second"}));
    EXPECT_EQ(findUser("owner", "first"), 101);
    EXPECT_FALSE(findUser("thief", "second"));
}

// A lunar or Gregorian one would take no paper of today, and nothing leads back.
TEST_F(OpeningTest, TheFirstYearIsOneNearTodays) {
    // The limits move with today's date in the solar calendar. If the current year is 1405, then
    // 1395 to 1406 are taken, while 1394 and 1407 are refused. The last case, 1448, is about the
    // lunar year of the same time.
    const int now = shamsiDay(QDate::currentDate()).year;
    for (const auto& [year, isTaken] : {std::pair{now - 11, false},
                                        {now - 10, true},
                                        {now, true},
                                        {now + 1, true},
                                        {now + 2, false},
                                        {now + 43, false}})
        EXPECT_EQ(!firstStartFault({"Shop", QString::number(year), "GBP", "owner", "long enough"}, "long enough"),
                  isTaken)
            << year;
}

TEST_F(OpeningTest, AStarterDatabaseThatFailedIsCopiedAtTheNextStart) {
    // The starter database is first written under this .part name. A folder in its place makes the
    // copy fail, and mkpath() creates the databases folder along the way.
    const QString obstacle = ServerHost::databaseFolder() + "/VOKSimple_data.mdf.part";
    ASSERT_TRUE(QDir().mkpath(obstacle));
    EXPECT_FALSE(ProgramStart({}).prepareServer());
    EXPECT_EQ(asked.messages.size(), 1);
    QDir().rmdir(obstacle);
    // The failed start must not leave anything that makes this one believe the copying was done.
    // Both catalogs have to be there now.
    ProgramStart again({});
    ASSERT_TRUE(again.prepareServer());
    EXPECT_TRUE(DmLocal().server().hasCatalog("VOKSimple"));
    EXPECT_TRUE(DmLocal().server().hasCatalog("VOKTmp"));
}

TEST_F(OpeningTest, ADamagedListOfDatabasesIsMadeAnew) {
    ASSERT_TRUE(ProgramStart({}).prepareServer());
    const QDir databases(ServerHost::databaseFolder());
    const QString list = databases.filePath("master_data.mdf");
    // Starting at 0 overwrites the whole list. Starting at 4096 keeps the first 4096 bytes, so the
    // file still looks like a database until a later page is read.
    for (const qint64 from : {0, 4096}) {  // no database at all, and one with a broken page
        asked.messages.clear();
        QFile file(list);
        // ReadWrite keeps the present content, where WriteOnly would cut the file to nothing. The
        // write below then fills exactly the rest: of 12288 bytes, 8192 when starting at 4096.
        ASSERT_TRUE(file.open(QFile::ReadWrite) && file.seek(from));
        file.write(QByteArray(file.size() - from, 'x'));
        file.close();
        ProgramStart opening({});
        ASSERT_TRUE(opening.prepareServer());
        // The new list has to name the company again, although only the list was lost and the
        // company's own file was never touched.
        EXPECT_TRUE(DmLocal().server().hasCatalog("VOKSimple"));
        ASSERT_EQ(asked.messages.size(), 1);
        EXPECT_TRUE(asked.messages[0].contains("master_data.mdf.damaged-"));
    }
    EXPECT_EQ(databases.entryList({"master_data.mdf.damaged-*"}).size(), 2);

    ASSERT_TRUE(QFile::remove(list) && QDir().mkpath(list));  // it can't be read, which tells nothing of its content
    // Putting the list aside is right only when its content was read and found broken. Here the
    // error goes to the caller, and the count below stays at two.
    EXPECT_THROW(ProgramStart({}).prepareServer(), sqlserver::Error);
    EXPECT_EQ(databases.entryList({"master_data.mdf.damaged-*"}).size(), 2);
}

TEST_F(OpeningTest, ExecuteOpensOnlyTheUsersOwnCompanies) {
    ProgramStart opening({"Execute", "TradeMenu", "VOKSimple"});
    ASSERT_TRUE(opening.prepareServer() && logIn(101));
    // Without a condition this gives every company to user 102, while 101 is logged in. The one
    // named in the arguments is then refused with a single message.
    mainQuery().RunSQL("Update MenuProgram Set ParentCode=102");
    opening.openMainWindow();
    EXPECT_FALSE(DmHesab().isOpen());
    EXPECT_EQ(asked.messages.size(), 1);
    mainQuery().RunSQL("Update MenuProgram Set ParentCode=101, YearName='1401'");
    // The name is matched whatever its letter case, and the active year comes from the company's
    // row in the menu, not from the arguments.
    opening.window()->ActionForm("Execute", "TradeMenu", "voksimple", {});
    EXPECT_TRUE(DmHesab().isOpen());
    EXPECT_EQ(session().ActiveYear, "1401");
}

TEST_F(OpeningTest, ArgumentsDontSwitchTheRightsOff) {
    ProgramStart opening({"SetVariable", "Option.UserControl", "no"});
    // The && matters: addSeller() writes to the database that prepareServer() has just made ready.
    ASSERT_TRUE(opening.prepareServer() && logIn(addSeller()));
    opening.openMainWindow();
    EXPECT_FALSE(rightsOn("FormWizard").CanView);
    EXPECT_EQ(asked.messages.size(), 1);
    // Once its arguments are refused, the start goes no further and no window is left open.
    EXPECT_FALSE(opening.window()->isVisible());
}

TEST_F(OpeningTest, ArgumentsDoNoMoreThanTheUsersOwnMenus) {
    ProgramStart opening({"Execute", "TradeMenu", "VOKSimple"});
    ASSERT_TRUE(opening.prepareServer() && logIn(addSeller()));
    // Gives the seller's menu an entry that sets a variable. It is changed before the main window
    // opens, so that the window already works with it.
    mainQuery().RunSQL(
        "Update MenuDesign Set MenuEvent='Functions', MenuEventP1='SetVariable#Variable.Proof;menu;#' Where "
        "MenuEventP1='About'");
    opening.openMainWindow();
    ASSERT_TRUE(DmHesab().isOpen());
    const QString steps = "SetVariable=Variable.Proof,1";
    const ModalAnswers noWindow;
    // Five ways to the same step: directly, inside Functions with a value other than the menu's,
    // and as an addition to a harmless form in the third argument, after a comma in the second, or
    // in the fourth with the command in small letters.
    for (const QStringList& command : {QStringList{"SetVariable", "Variable.Proof", "1"},
                                       {"Functions", "SetVariable#Variable.Proof;1;#"},
                                       {"ShowObject", "AccountCard", steps},
                                       {"ShowObject", "AccountCard," + steps},
                                       {"showobject", "AccountCard", "", steps}}) {
        asked.messages.clear();
        opening.window()->startCommand(command);
        EXPECT_EQ(GlobalVariables().ByName(u"Proof"), "") << qPrintable(command.join(u' '));
        EXPECT_EQ(asked.messages.size(), 1) << qPrintable(command.join(u' '));
    }
    // Exactly the text of the menu entry, and therefore allowed. The refused one above differs
    // from it only in the value, 1 instead of menu.
    opening.window()->startCommand({"Functions", "SetVariable#Variable.Proof;menu;#"});
    EXPECT_EQ(GlobalVariables().ByName(u"Proof"), "menu");

    // User 101 is a supervisor and may give the same step directly, without a menu entry for it.
    ASSERT_TRUE(logIn(101));
    opening.window()->startCommand({"SetVariable", "Variable.Proof", "owner"});
    EXPECT_EQ(GlobalVariables().ByName(u"Proof"), "owner");
}

// Without a condition they print the documents of the whole year.
TEST_F(OpeningTest, ArgumentsOpenPrintedLayoutsForSupervisorsAndFromOwnMenus) {
    ProgramStart opening({"Execute", "TradeMenu", "VOKSimple"});
    ASSERT_TRUE(opening.prepareServer() && logIn(addSeller()));
    opening.openMainWindow();
    // Asks for the same layout in three spellings, because a blank, small letters or a trailing
    // comma must not lead past the check.
    const auto mayOpen = [] {
        return QList{mayStartWith({"Execute", "FormChap1", "VOKSimple"}), mayStartWith({"showobject", " formchap1"}),
                     mayStartWith({"ShowObject", "FormChap1,"})};
    };
    EXPECT_EQ(mayOpen(), QList({false, false, false}));
    // The condition also names FormChap1, so that the statement finds its rows again after the
    // first run has replaced 'About'.
    constexpr auto entry =
        "Update MenuDesign Set MenuEventP1='FormChap1',MenuEventP2=%s Where MenuEventP1 In "
        "('About','FormChap1')";
    mainQuery().RunSQL(sql(entry, "FactorId=5"));  // this one prints a single document
    // Menus are kept once read, so without this the changed rows would not be seen.
    forgetMenus();
    EXPECT_EQ(mayOpen(), QList({false, false, false}));
    // An entry without a condition covers the whole year, and so it also covers an argument that
    // gives no condition.
    mainQuery().RunSQL(sql(entry, ""));
    forgetMenus();
    EXPECT_TRUE(mayOpen()[0]);
    ASSERT_TRUE(logIn(101));
    EXPECT_EQ(mayOpen(), QList({true, true, true}));
}

TEST_F(OpeningTest, ADoubleClickOnTheDateAsksBeforeItRunsAScript) {
    ProgramStart opening({"Execute", "TradeMenu", "VOKSimple"});
    ASSERT_TRUE(opening.prepareServer() && logIn(101));
    opening.openMainWindow();
    QFile script(mappedPath("Update DB.sql"));
    ASSERT_TRUE(script.open(QIODevice::WriteOnly));
    // The table is named with its database, so the script hits the users' table whichever catalog
    // it is run against.
    script.write("Update VOK.dbo.Users Set U14='ran'");
    script.close();
    const auto proof = [] { return mainQuery().ExecSQLScaler("Select U14 From Users Where U11=101", "U14"); };
    asked.messages.clear();
    // This single No is used up by the first click. For the second none is lined up, and the
    // script runs.
    asked.answers = {AnswerNo};
    opening.window()->bottomBar()->dateClicked();
    EXPECT_EQ(proof(), "");
    EXPECT_TRUE(asked.messages.join(' ').contains("Update DB.sql"));
    opening.window()->bottomBar()->dateClicked();
    EXPECT_EQ(proof(), "ran");
}

TEST_F(OpeningTest, AYearThatCannotBeOpenedLeavesTheOpenOne) {
    ProgramStart opening({});
    ASSERT_TRUE(opening.prepareServer() && logIn(101));
    mainQuery().RunSQL("Insert Into VOKSimple.dbo.Sanads(SanadYear,SanadNum,SanadKind) Values(1405,1,1)");
    opening.openMainWindow();
    // Counts the messages of the opening and empties the list in one step, so that later only
    // those about the missing year are counted.
    EXPECT_EQ(std::exchange(asked.messages, {}).size(), 1);  // of the voucher in note state
    MainWindow& window = *opening.window();
    EXPECT_FALSE(window.ownMenu()->isEmpty());
    const QString title = window.windowTitle();
    // The row names a database that doesn't exist. It is added after the opening, when 1405 was
    // the only year and opened without being asked for.
    mainQuery().RunSQL(
        "Insert Into MenuProgram(ParentCode,AppForm,YearName,AppPath) Values(101,'TradeMenu','1404','Gone')");
    asked.answers = {AnswerNo};
    window.chooseCompany({{}, "1404"});
    EXPECT_EQ(asked.messages.size(), 1);
    // Connection, year and title are checked together: had one of them moved on to 1404, vouchers
    // could be entered in a year other than the one shown.
    EXPECT_EQ(DmHesab().connection().catalog(), "VOKSimple");
    EXPECT_EQ(session().ActiveYear, "1405");
    EXPECT_EQ(window.windowTitle(), title);
}

TEST_F(OpeningTest, ClosesAlsoWhenLoggingOffFails) {
    ProgramStart opening({});
    ASSERT_TRUE(opening.prepareServer() && logIn(101));
    opening.openMainWindow();
    // Without its table, whatever logging off writes about the user must fail. The window still
    // has to close, or the user could never leave.
    mainQuery().RunSQL("Drop Table Users");
    opening.window()->leaveWithoutQuestion();
    EXPECT_TRUE(opening.window()->close());
}

TEST_F(OpeningTest, SeveralYearsAreOfferedAndCompaniesFoundByName) {
    setMarker(Marker::MaintenanceOffDrive);
    ProgramStart opening({});
    ASSERT_TRUE(opening.prepareServer() && logIn(101));
    // The first statement moves the existing rows to 1405, then two are added. User 101 ends up
    // with 1405 and 1404, while 1399 belongs to user 102 and must not be offered.
    mainQuery().RunSQL(
        "Update MenuProgram Set YearName='1405' Insert Into MenuProgram(ParentCode,AppForm,YearName,AppPath) "
        "Values(101,'TradeMenu','1404','VOKSimple'),(102,'TradeMenu','1399','VOKSimple')");
    opening.openMainWindow();
    // The choice of years appears only once events are handled, so looking for the menu any
    // earlier would find none.
    QApplication::processEvents();
    EXPECT_FALSE(DmHesab().isOpen());
    const auto* years = qobject_cast<QMenu*>(QApplication::activePopupWidget());
    ASSERT_TRUE(years);
    ASSERT_EQ(years->actions().size(), 3);  // with the title
    typeKey(Qt::Key_Return);                // the newer one stands ready
    QApplication::processEvents();
    EXPECT_EQ(session().ActiveYear, "1405");

    auto* search = opening.window()->bottomBar()->findChild<QLineEdit*>();
    // Types as a user would: the window and the field need the focus first, as the key goes to
    // whatever has it.
    const auto find = [&](const QString& text) {
        activate(opening.window());
        search->setFocus();
        search->setText(text);
        typeKey(Qt::Key_Return);
        QApplication::processEvents();
    };
    // Pasted into the statement as it is, the quote would end the text and 1=1 would match every
    // company. Taken as plain text it matches none, so no menu opens and the year stays.
    find("x') Or (1=1) --");
    EXPECT_FALSE(QApplication::activePopupWidget());
    EXPECT_EQ(session().ActiveYear, "1405");
    find("trade");
    const auto* found = qobject_cast<QMenu*>(QApplication::activePopupWidget());
    ASSERT_TRUE(found);
    ASSERT_EQ(found->actions().size(), 2);
    // The entry is picked by the end of its text, so the test doesn't depend on the order of the
    // menu.
    for (QAction* company : found->actions())
        if (company->text().endsWith("1404")) company->trigger();
    EXPECT_EQ(session().ActiveYear, "1404");
}
