/*
 * Builds a small menu in the MenuDesign table and checks what users see of it, which keys work and
 * what an entry runs. Entries pass from the table through menuEntries, which orders them, follows
 * links and leaves out what the user, his group, his rights or the options exclude; most tests
 * compare the result as one line of text. Menus are kept in memory, so a test that changes the
 * table calls forgetMenus before it reads again. Changes of the session or of an option take
 * effect without that call.
 */
#include "support/OpenCompany.h"
#include "toolkit/values/Texts.h"

#include "catalog/Definition.h"
#include "catalog/FormInfo.h"
#include "catalog/menus/MenuActions.h"
#include "session/Services.h"

#include <gtest/gtest.h>

namespace {

// "caption(children)" of a whole menu, one text to compare.
QString outline(const std::vector<MenuEntry>& entries) {
    // Works down the tree by calling itself; an entry without children stands as its bare caption,
    // so Sale(A B) is one entry with two below it.
    QStringList texts;
    for (const MenuEntry& entry : entries) {
        const QString below = outline(entry.children);
        texts += below.isEmpty() ? entry.Caption : entry.Caption + u'(' + below + u')';
    }
    return texts.join(u' ');
}

// Enough of a form for the functions that ask for a window and not for an object number.
struct Window : TFormInfo {
    explicit Window(int objectId) { ObjectId = objectId; }
};

class Menus : public testing::Test {
protected:
    // Type 0 is the popup menu and type 1 the main one. Entries 2 and 3 lie below 1, and 20 to 23
    // form a chain in object 71. The caption [20] of entry 5 is a link to entry 20 there. Captions
    // lose their decoration when shown: 10-Sale becomes Sale, and .A. becomes A.
    Menus() {
        mainQuery().RunSQL("Delete From MenuDesign\nSet Identity_Insert MenuDesign On");
        add(1, 70, 0, 0, 10, "10-Sale", "ShowObject", "SaleInvoice");
        add(2, 70, 0, 1, 20, "B & C", "", "");
        add(3, 70, 0, 1, 10, ".A.", "Close", "");
        add(4, 70, 0, 0, 15, "-", "", "");
        add(5, 70, 0, 0, 30, "[20]", "", "");
        add(6, 70, 1, 0, 10, "Grid", "", "");
        add(20, 71, 1, 0, 10, "Linked", "", "");
        add(21, 71, 1, 20, 10, "Below", "", "");
        add(22, 71, 1, 21, 10, "Deeper", "", "");
        add(23, 71, 1, 22, 10, "TooDeep", "", "");
        forgetMenus();
    }
    void add(int code, int object, int type, int parent, int order, const char* caption, const char* event,
             const char* p1) {
        // Two entries get something extra by their code: 1 has the key Ctrl+F, and 2 carries the
        // mark #102#, which hides it from user 102.
        mainQuery().RunSQL(
            sql("Insert Into MenuDesign(MenuCode,ObjectID,MenuType,ParentCode,MenuOrder,MenuCaption,MenuEvent,"
                "MenuEventP1,ShortCut,Opt) Values(%n,%n,%n,%n,%n,%s,%s,%s,%s,%s)",
                code, object, type, parent, order, caption, event, p1, code == 1 ? "Ctrl+F" : "",
                code == 2 ? "#102#" : ""));
    }
    OpenCompany company;
};

TEST_F(Menus, OfNoGroupAreForEverybody) {
    // Entry 2 belongs to group 6, entry 3 to group 1, and the others to 0, which stands for no
    // group. A user of group 6 therefore sees B & C but not A.
    mainQuery().RunSQL("Update MenuDesign Set UserGroup1=Case MenuCode When 2 Then 6 When 3 Then 1 Else 0 End");
    forgetMenus();
    company.local.OptionList.SetByName(u"UserControl", "Yes");
    session().CurrentUserGroup = 6;
    EXPECT_EQ(outline(menuEntries(70, MenuKind::Popup)), "Sale(B & C) - Linked(Below(Deeper))");
    session().CurrentUserSupervisor = 0;
    EXPECT_TRUE(isOfferedToUser("ShowObject"));
    EXPECT_FALSE(isOfferedToUser("Close"));
}

TEST_F(Menus, ShowTheirTreeInOrderWithLinksFollowedTwoLevels) {
    // A comes before B & C because its order is 10 against 20, though its code is higher. The link
    // shows Linked and two levels below it; TooDeep, the third, is cut off.
    EXPECT_EQ(outline(menuEntries(70, MenuKind::Popup)), "Sale(A B & C) - Linked(Below(Deeper))");
    EXPECT_EQ(outline(menuEntries(70, MenuKind::Main)), "Grid");
    // The linked entry keeps its own code 20 and doesn't take the 5 of the entry that led to it.
    EXPECT_EQ(menuEntries(70, MenuKind::Popup)[2].MenuCode, 20);
    EXPECT_EQ(outline(menuEntries(Window(70), MenuKind::Popup)), outline(menuEntries(70, MenuKind::Popup)));
}

TEST_F(Menus, HideEntriesFromTheUsersTheyName) {
    session().CurrentUserId = 102;
    EXPECT_EQ(outline(menuEntries(70, MenuKind::Popup)), "Sale(A) - Linked(Below(Deeper))");
    company.local.OptionList.SetByName(u"UserControl", "no");  // no rights of his own, no marks
    EXPECT_EQ(outline(menuEntries(70, MenuKind::Popup)), "Sale(A B & C) - Linked(Below(Deeper))");
    company.local.OptionList.SetByName(u"UserControl", "yes");
    session().CurrentUserId = 101;  // the next user sees his own again
    EXPECT_EQ(outline(menuEntries(70, MenuKind::Popup)), "Sale(A B & C) - Linked(Below(Deeper))");
}

// Also without a mark: the entry may be newer than the rights.
TEST_F(Menus, HideWhatOpensAClosedDefinition) {
    // What counts is the first step of a chain. Functions begins with opening SaleInvoice and goes
    // when that form is closed to the user; Save and sell stays, because it saves first and opens
    // the form afterwards.
    add(24, 70, 0, 0, 20, "Functions", "Functions", "ShowObject#SaleInvoice;;#SearchKhas#;;#");
    add(25, 70, 0, 0, 21, "Save and sell", "Functions", "SaveRecord#;;#ShowObject#SaleInvoice;;#");
    // The rule is for user 103 alone, so 101 still sees the whole menu.
    mainQuery().RunSQL(
        "Insert Into UserRules(ParentCode,ObjectID,CanView) Select 103,ObjectID,0 From Objects Where "
        "Name='SaleInvoice'");
    forgetMenus();
    session().CurrentUserId = 101;
    EXPECT_EQ(outline(menuEntries(70, MenuKind::Popup)),
              "Sale(A B & C) - Functions Save and sell Linked(Below(Deeper))");
    session().CurrentUserId = 103;
    // Sale opens the closed form too. It goes together with the entries below it, and its key
    // stops working.
    EXPECT_EQ(outline(menuEntries(70, MenuKind::Popup)), "- Save and sell Linked(Below(Deeper))");
    EXPECT_FALSE(keyEvent(Window(70), "Ctrl+F"));
    EXPECT_FALSE(isOpenToUser("saleinvoice"));
    session().UserControlOff = true;
    EXPECT_TRUE(keyEvent(Window(70), "Ctrl+F"));
}

// Forms, users and options belong to all companies.
TEST_F(Menus, LeadToTheDesignersByTheUsersOwnRightsAlone) {
    mainQuery().RunSQL(
        "Insert Into UserRules(ParentCode,ObjectID,CanView) Select 103,ObjectID,0 From Objects Where "
        "Name In ('SaleInvoice','FormWizard')");
    session().CurrentUserId = 103;
    // Switching off the control gives SaleInvoice back with the right to edit, but not FormWizard:
    // for the designers his own rule still counts.
    session().UserControlOff = true;
    EXPECT_TRUE(isOpenToUser("SaleInvoice") && DmLocal().GetUserAccess(definition("SaleInvoice")->ObjectId).CanEdit);
    EXPECT_FALSE(isOpenToUser("formwizard") || DmLocal().GetUserAccess(definition("FormWizard")->ObjectId).CanView);
    EXPECT_TRUE(isOpenToUser("ReportWizard"));  // nobody closed it to him
}

TEST_F(Menus, LoseAGroupWithItsLastEntry) {
    // A separator alone doesn't keep a group. With 22 hidden, only this line is left below 21, so
    // 21 goes, then 20, and with it the link in object 70.
    add(24, 71, 1, 21, 20, "-", "", "");
    mainQuery().RunSQL("Update MenuDesign Set Opt='#102#' Where MenuCode In (3,22)");
    forgetMenus();
    session().CurrentUserId = 102;
    EXPECT_EQ(outline(menuEntries(70, MenuKind::Popup)), "Sale -");  // it does something itself
    EXPECT_TRUE(menuEntries(71, MenuKind::Main).empty());
    // An event without a target doesn't save the empty group either.
    mainQuery().RunSQL("Update MenuDesign Set MenuEvent='ShowObject' Where MenuCode=20");  // as the designer makes one
    forgetMenus();
    EXPECT_TRUE(menuEntries(71, MenuKind::Main).empty());
}

TEST_F(Menus, TellWhatTheRightToEditThemOpens) {
    // The same caption and function stand in both menus of the object, and the list names them
    // once.
    add(24, 70, 1, 0, 20, "Renumber", "Functions", "DateSorting#;;#");
    add(25, 70, 0, 0, 20, "Renumber", "Functions", "DateSorting#;;#");
    forgetMenus();
    EXPECT_EQ(entriesForEditors(70), QStringList{"Renumber"});
}

TEST_F(Menus, ShowWhatAnOptionBringsOnlyWhileItIsOn) {
    // A name in brackets ties an entry to the option of that name.
    mainQuery().RunSQL("Update MenuDesign Set MenuName='[MultiAnbar]' Where MenuCode In (1,20)");
    forgetMenus();
    company.local.OptionList.SetByName(u"MultiAnbar", "no");
    EXPECT_EQ(outline(menuEntries(70, MenuKind::Popup)), "-");  // the entry, what is below it, and the link to another
    EXPECT_FALSE(keyEvent(Window(70), "Ctrl+F"));
    company.local.OptionList.SetByName(u"MultiAnbar", "yes");
    EXPECT_EQ(outline(menuEntries(70, MenuKind::Popup)), "Sale(A B & C) - Linked(Below(Deeper))");
    EXPECT_TRUE(keyEvent(Window(70), "Ctrl+F"));
}

TEST_F(Menus, SurviveLinksThatLeadBackToThemselves) {
    // This link points to 20, which is above it. It is shown once as a plain Linked, without
    // children, so the walk ends. A link to the unknown 999 keeps its raw caption.
    add(24, 71, 1, 21, 5, "[20]", "", "");
    add(25, 71, 1, 0, 5, "[999]", "", "");
    forgetMenus();
    // TooDeep appears here because the two-level limit is for links; the menu's own tree goes
    // further down.
    EXPECT_EQ(outline(menuEntries(71, MenuKind::Main)), "[999] Linked(Below(Linked Deeper(TooDeep)))");
}

TEST_F(Menus, RunTheirEvents) {
    QStringList opened;
    // The function keeps a reference to the local list, so the silent one must be put back before
    // the test ends.
    services().menuOpened = [&](const MenuEvent& event) { opened += event.Caption; };
    runMenuCode(1);
    runMenuCode(3);
    runMenuCode(2);    // without an event
    runMenuCode(999);  // unknown
    services().menuOpened = silentServices().menuOpened;
    // Opening a form and running an action are reported apart, and only the opened form reaches
    // menuOpened, with the caption as stored.
    EXPECT_EQ(company.windows.opened, QStringList("SaleInvoice||"));
    EXPECT_EQ(company.windows.actions, QStringList("Close|||"));
    EXPECT_EQ(opened, QStringList("10-Sale"));
    EXPECT_EQ(keyEvent(Window(70), "ctrl+f")->param1, "SaleInvoice");
}

TEST_F(Menus, NameTheKeysOfTheirButtons) {
    mainQuery().RunSQL("Update MenuDesign Set MenuShakhes=1 Where MenuCode in (1,3)");
    forgetMenus();
    const auto buttons = keyButtons(Window(70));
    ASSERT_EQ(buttons.size(), 1u);  // the other entry has no key
    EXPECT_EQ(keyButtonText(buttons[0]), "Ctrl+F Sale");
    EXPECT_EQ(keyButtonFont().family(), "Suite Text");  // it has the Persian digits
    EXPECT_FALSE(keyButtonFont().bold());
    company.local.OptionList.SetByName(u"HotKeyStyle", "Bold");
    EXPECT_TRUE(keyButtonFont().bold());
    // Written from left to right, the key moves behind the caption and into brackets.
    session().BiDiModeText = "LeftToRight";
    EXPECT_EQ(keyButtonText(buttons[0]), "Sale [Ctrl+F]");
}

TEST_F(Menus, ShareOneActionForMenuAndButtons) {
    QList<int> run;
    MenuActions actions(nullptr, [&](int code) { run += code; }, {});
    const auto entries = menuEntries(70, MenuKind::Popup);
    // An action is made at its first use and then shared. Made here without a number, it gets one
    // when the menu level is built, while iconText stays plain for buttons.
    EXPECT_EQ(actions.action(entries[0])->text(), "Sale");  // a button made first doesn't take the menu's number away
    const QList<QAction*> level = actions.level(entries, true);
    EXPECT_EQ(level[0]->text(), "&1- Sale");
    EXPECT_EQ(level[0]->iconText(), "Sale");
    EXPECT_EQ(level[0]->shortcut(), QKeySequence("Ctrl+F"));
    EXPECT_TRUE(level[1]->isSeparator());
    // Separators aren't counted, so the third entry has number 2.
    EXPECT_EQ(level[2]->text(), "&2- Linked");
    EXPECT_EQ(actions.action(entries[0]), level[0]);
    // Qt takes a single ampersand as the mark of a mnemonic; doubled, it is shown.
    EXPECT_EQ(actions.action(entries[0].children[1])->text(), "B && C");
    level[2]->trigger();
    EXPECT_EQ(run, QList<int>({20}));

    EXPECT_EQ(storedKey("Ctrl+PgDn"), QKeySequence(Qt::CTRL | Qt::Key_PageDown));
    // 2150 splits into 2 and 150, while a small number such as 3 is the first part with 0 behind
    // it.
    EXPECT_EQ(ribbonCode(2150), (RibbonCode{2, 150}));
    EXPECT_EQ(ribbonCode(3), (RibbonCode{3, 0}));
    // After 9 the numbers become letters of the writing direction, so 11 is B. At 24 the plain
    // number returns, without a mnemonic.
    EXPECT_EQ(numberedCaption("x", 10), "&ا- x");
    session().BiDiModeText = "LeftToRight";
    EXPECT_EQ(numberedCaption("x", 11), "&B- x");
    EXPECT_EQ(numberedCaption("x", 24), "24- x");
}

}  // namespace
