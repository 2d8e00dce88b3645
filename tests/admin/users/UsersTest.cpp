// Users and their rights, as they take effect in rights tests and menus.
#include "admin/users/UsersWindow.h"
#include "catalog/Definition.h"
#include "catalog/menus/Menus.h"
#include "catalog/users/FirstRights.h"
#include "catalog/users/PasswordHash.h"
#include "support/OpenCompany.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"

#include <QCheckBox>
#include <QLineEdit>

#include <gtest/gtest.h>

namespace {

// Saves users with chosen rights, logs in as them by setting the session's user number, and checks
// what the rights tests, the menus and the windows then allow. Other tests try what saving and
// deleting must refuse, or work the users window by keys. Each test opens a company of its own
// first, because users, definitions and menus are read from its databases. It begins with one
// user, the owner, whose rights are the measure for the others.
constexpr int owner = 101;

// The name must belong to an existing definition, since the result is used without a test.
int idOf(const char* name) {
    return definition(QString::fromLatin1(name))->ObjectId;
}

// Searches the tree of entries depth first. The default argument is evaluated at each call, so the
// menu is read for whoever the session names at that moment. An entry without an event can still
// match through its children.
bool menuOffers(const char* name,
                const std::vector<MenuEntry>& entries = menuEntries(idOf("TradeMenu"), MenuKind::Main)) {
    return std::ranges::any_of(entries, [&](const MenuEntry& entry) {
        const auto event = menuEvent(entry.MenuCode);
        return (event && event->param1 == name) || menuOffers(name, entry.children);
    });
}

// Starts from user 0, a blank one, so that saving adds a new user. He gets the owner's rights
// except for seeing TrialBalance and deleting in SaleInvoice.
User cashier(const char* name) {
    User user = readUser(0);
    user.name = name;
    user.newPassword = "till";
    user.rights = readUser(owner).rights;
    user.rights[idOf("TrialBalance")] = {.CanView = false};
    user.rights[idOf("SaleInvoice")].CanDelete = false;
    return user;
}

}  // namespace

TEST(Users, RightsAndHiddenEntriesBelongToOneUser) {
    OpenCompany company;
    // The apostrophe must survive being put into SQL statements.
    const int first = saveUser(cashier("O'Neil")), second = saveUser(cashier("sara"));
    EXPECT_TRUE(menuOffers("TrialBalance"));
    // Given full rights later, the first user must get the menu entry back, while it stays hidden
    // from the second.
    User promoted = readUser(first);
    promoted.rights = readUser(owner).rights;
    saveUser(promoted);

    session().CurrentUserId = first;
    EXPECT_TRUE(menuOffers("TrialBalance"));
    session().CurrentUserId = second;
    EXPECT_FALSE(menuOffers("TrialBalance"));
    EXPECT_EQ(DmLocal().GetUserAccess(idOf("SaleInvoice")), (TUserAccess{true, true, true, false}));
    // What is stored is a hash, so the password is checked against it and not compared as text.
    EXPECT_TRUE(passwordMatches("till", mainQuery().ExecSQLScaler("Select U2 From Users Where U5='O''Neil'", "U2")));
    // One row for each user: the owner and the two added here.
    EXPECT_EQ(mainQuery().ExecSQL("Select * From MenuProgram Where AppPath='VOKSimple'"), 3);
}

// After a restore on a new computer, the list of users doesn't know whose documents the books hold.
TEST(Users, NeverGetTheNumberOfAFormerOneWithDocuments) {
    OpenCompany company;
    // A document by user 140, who is in no list. The next number must be above his, or the new
    // user would inherit his documents.
    companyQuery().RunSQL("Insert Into Factor(FactorNum,UserId) Values(1,140)");
    EXPECT_EQ(saveUser(cashier("ali")), 141);
    EXPECT_EQ(saveUser(cashier("sara")), 142);
}

TEST(Users, ANewOneSellsUntilHeIsGivenMore) {
    OpenCompany company;
    // The rights are left as a blank user has them, which is what this test is about.
    User added = readUser(0);
    added.name = "sara";
    added.newPassword = "till";
    session().CurrentUserId = saveUser(added);
    EXPECT_TRUE(DmLocal().GetUserAccess(idOf("SaleInvoice")).CanInsert);
    for (const char* closed : {"ProfitAndLoss", "PayrollSheet", "ItemProfit", "PurchasesList", "FormWizard",
                               "ReportWizard", "FrmReference", "Options", "Users"})
        EXPECT_FALSE(DmLocal().GetUserAccess(idOf(closed)).CanView) << closed;
}

TEST(Users, WhoIsRefusedReadsTheLineThatLacksItsTick) {
    OpenCompany company;
    session().CurrentUserId = saveUser(cashier("sara"));
    EXPECT_TRUE(mayOpenWindow(idOf("SaleInvoice")));
    EXPECT_FALSE(mayOpenWindow(idOf("TrialBalance")));
    // The window that may be opened adds no message, so this one comes from the refusal.
    ASSERT_EQ(company.windows.messages.size(), 1);
    EXPECT_TRUE(company.windows.messages.last().contains("تراز آزمایشی"))
        << qPrintable(company.windows.messages.last());
}

TEST(Users, AnEntryThatIsHiddenFromManyIsHiddenFromTheNextOneToo) {
    OpenCompany company;
    // Hidden from 49 users already: 49 times four characters and the closing sign make 197. One
    // more number of three digits makes 201, and it must not be cut off.
    mainQuery().RunSQL("Update MenuDesign Set Opt='" + QString("#201").repeated(49) + "#'");
    session().CurrentUserId = saveUser(cashier("sara"));
    EXPECT_FALSE(menuOffers("TrialBalance"));
    EXPECT_TRUE(menuOffers("SaleInvoice"));
}

TEST(Users, ANewReportStaysClosedUntilASupervisorOpensIt) {
    OpenCompany company;
    const int seller = saveUser(cashier("sara"));
    // Put straight into the table, so no user has rights to it until the next call gives the first
    // ones.
    mainQuery().RunSQL("Insert Into Objects(Name,Model,Type) Values('Margins',2,1)");
    const int report = idOf("Margins");
    giveFirstRights(DmLocal().connection(), report);
    // The first round saves the user unchanged and must leave the report closed. The second opens
    // it.
    for (const bool open : {false, true}) {
        session().CurrentUserId = owner;
        User changed = readUser(seller);
        // Leaves the right as it was when `open` is false, so first rights that were too generous
        // would be noticed.
        changed.rights[report].CanView |= open;
        saveUser(changed);
        session().CurrentUserId = seller;
        EXPECT_EQ(DmLocal().GetUserAccess(report).CanView, open);
    }
}

TEST(Users, ASellerSellsAndSeesNoBooks) {
    OpenCompany company;
    User seller = cashier("sara");
    seller.rights = rightsOfPattern(RightsPattern::Seller);
    seller.accounts["sandogh"] = "110001";
    session().CurrentUserId = saveUser(seller);
    // Setting the user number doesn't change this flag, and a supervisor's view would prove
    // nothing here.
    session().CurrentUserSupervisor = 0;
    EXPECT_EQ(DmLocal().GetUserAccess(idOf("SaleInvoice")), (TUserAccess{true, true, false, false}));
    EXPECT_TRUE(DmLocal().GetUserAccess(idOf("TradeMenu")).CanView);
    for (const char* withPurchasePrices : {"KalaView", "ItemCard", "StockCard", "PurchaseInvoice"})
        EXPECT_FALSE(DmLocal().GetUserAccess(idOf(withPurchasePrices)).CanView) << withPurchasePrices;
    EXPECT_TRUE(menuOffers("SaleInvoice"));
    EXPECT_FALSE(menuOffers("Sanad"));
    EXPECT_TRUE(menuOffers("Backup#;;#"));
    for (const char* function : {"Restore#;;#", "UpdateFromFiles#;;#", "DateSorting#;;#"})
        EXPECT_FALSE(menuOffers(function)) << function;
}

TEST(Users, ALongPersianNameFitsItsColumnHoweverItIsScrambled) {
    OpenCompany company;
    const QString longest = QString(u'م').repeated(25);
    User user = cashier("sara");
    // Saved repeatedly, because one scrambled form that fits doesn't prove that the next will. The
    // first round adds the user, and the returned number makes the others change the same one.
    for (int save = 0; save < 10; ++save) {
        user.name = longest;
        user.id = saveUser(user);
        EXPECT_EQ(readUser(user.id).name, longest);
    }
}

TEST(Users, RefusesWhatWouldLockOutOrRaise) {
    OpenCompany company;
    const int id = saveUser(cashier("علی"));
    // The same name, once with the Persian and once with the Arabic letter yeh. They look alike,
    // so the second counts as taken.
    EXPECT_THROW(saveUser(cashier("علي")), UserRefused);
    EXPECT_THROW(saveUser(cashier(std::string(60, 'x').c_str())), UserRefused);  // its column holds the scrambled name
    User open = cashier("open");
    open.newPassword.clear();
    EXPECT_THROW(saveUser(open), UserRefused);
    EXPECT_THROW(deleteUser(owner), UserRefused);
    User blind = readUser(owner);
    // The owner would shut himself out of the very window that could give the right back.
    blind.rights[idOf("Users")].CanView = false;
    EXPECT_THROW(saveUser(blind), UserRefused);
    // 999 is no account to choose, and 110 is only the beginning of 110001, which another test
    // accepts.
    for (const char* cashBox : {"999", "110"}) {
        User misled = readUser(id);
        misled.accounts["sandogh"] = cashBox;
        EXPECT_THROW(saveUser(misled), UserRefused) << cashBox;
    }

    User promoted = readUser(id);
    promoted.supervisor = true;
    // A supervisor needs a longer password: seven characters are too few, and leaving it empty
    // doesn't let the short old one pass. Eight are enough in the tests below.
    for (const char* tooShort : {"", "seven77"}) {
        promoted.newPassword = tooShort;
        EXPECT_THROW(saveUser(promoted), UserRefused) << tooShort;
    }

    // From here on the cashier himself is logged in. He may neither raise himself nor delete the
    // owner.
    session().CurrentUserId = id;
    User raised = readUser(id);
    raised.supervisor = true;
    EXPECT_THROW(saveUser(raised), UserRefused);
    EXPECT_THROW(deleteUser(owner), UserRefused);
    // The owner and the first cashier: no refused call has left a user behind or removed one.
    EXPECT_EQ(listUsers().size(), 2u);
}

TEST(Users, ANewSupervisorHasTheRightsOfTheOneWhoAddsHim) {
    OpenCompany company;
    UsersWindow window;
    activate(&window);
    typeKey(Qt::Key_N, Qt::ControlModifier);
    // Name, full name and the password twice. Return leads from each field to the next.
    for (const char* text : {"reza", "رضا", "till5678", "till5678"}) {
        typeText(text);
        typeKey(Qt::Key_Return);
    }
    window.findChild<QCheckBox*>()->click();
    typeKey(Qt::Key_S, Qt::ControlModifier);
    const User added = readUser(listUsers().back().id);
    EXPECT_TRUE(added.supervisor);
    // No rights were chosen in the window, so they come from the owner, who is logged in.
    EXPECT_EQ(added.rights, readUser(owner).rights);
}

// The window opens on whoever is logged in, and Enter leads to his name.
TEST(Users, ANameTypedOverTheOwnersIsANewUserWithoutHisRights) {
    OpenCompany company;
    User before = readUser(owner);
    before.name = "boss";
    saveUser(before);
    // Read again, so that the later comparison is between two states as the database returns them.
    before = readUser(owner);
    UsersWindow window;
    activate(&window);
    const auto type = [](std::initializer_list<const char*> values) {
        for (const char* value : values) {
            typeText(value);
            typeKey(Qt::Key_Return);
        }
    };
    // Two empty entries lead past the owner's name, so "clerk" lands in the full name and the
    // passwords follow.
    type({"", "", "clerk", "till5678", "till5678"});
    // Cancel twice leaves everything unsaved and the typed values in place. The Yes then makes a
    // new user of them.
    company.windows.answers = {AnswerCancel, AnswerCancel, AnswerYes};
    typeKey(Qt::Key_S, Qt::ControlModifier);
    window.findChild<QLineEdit*>()->setText("clerk");
    typeKey(Qt::Key_S, Qt::ControlModifier);
    EXPECT_EQ(company.windows.messages.size(), 2);
    EXPECT_EQ(listUsers().size(), 1u);
    typeKey(Qt::Key_S, Qt::ControlModifier);
    ASSERT_EQ(listUsers().size(), 2u);
    EXPECT_EQ(readUser(owner), before);
    const User clerk = readUser(listUsers().back().id);
    EXPECT_EQ(clerk.name, "clerk");
    EXPECT_FALSE(clerk.supervisor);
    // The same rights as a blank user, none taken over from the owner whose entry he was typed
    // over.
    EXPECT_EQ(clerk.rights, readUser(0).rights);

    // The first No means that the clerk is only renamed and keeps his number. The second declines
    // his deletion.
    company.windows.answers = {AnswerNo, AnswerNo};
    window.findChild<QLineEdit*>()->setText("till");  // another name for the clerk
    typeKey(Qt::Key_S, Qt::ControlModifier);
    EXPECT_EQ(readUser(clerk.id).name, "till");
    typeKey(Qt::Key_D, Qt::ControlModifier);
    EXPECT_TRUE(company.windows.messages.last().contains("clerk")) << "his full name";
    EXPECT_EQ(listUsers().size(), 2u);
}

TEST(Users, AUserIsAddedByKeysAndNotLostWithoutAQuestion) {
    OpenCompany company;
    installLook();
    UsersWindow window;
    activate(&window);
    typeKey(Qt::Key_N, Qt::ControlModifier);
    for (const char* text : {"sara", "سارا کریمی", "till", "till"}) {
        typeText(text);
        typeKey(Qt::Key_Return);
    }
    savePicture(&window, "users");
    // Cancel keeps the window open. Yes saves and closes, so the user exists although nobody
    // pressed Ctrl+S.
    company.windows.answers = {AnswerCancel, AnswerYes};
    typeKey(Qt::Key_Escape);
    EXPECT_TRUE(window.isVisible());
    typeKey(Qt::Key_Escape);
    EXPECT_FALSE(window.isVisible());
    EXPECT_EQ(readUser(listUsers().back().id).name, "sara");
}

TEST(Users, EachLineOfTheirRightsHasANameOfItsOwn) {
    OpenCompany company;
    QSet<QString> names;
    // Two lines with the same name couldn't be told apart by whoever ticks the rights.
    for (const NamedId& definition : listGuardedDefinitions()) {
        EXPECT_FALSE(names.contains(definition.name)) << definition.name.toStdString();
        names += definition.name;
    }
}
