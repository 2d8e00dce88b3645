/*
 * Checks what a user may do with an object, and when the books give everybody all rights.
 * GetUserAccess looks for a rule of the user, then of his group, then of everybody, and reads his
 * row again at each window. The option UserControl can switch this off, but only as loaded from
 * the books, and in a company with several years only if the newest one agrees.
 */
#include "catalog/ListedName.h"
#include "catalog/Options.h"
#include "support/OpenCompany.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

TEST(UserRights, ComeFromTheUserThenHisGroupThenEverybody) {
    OpenCompany company;
    // The first rule found counts as a whole and isn't mixed with the next: for object 1 the
    // user's own row allows only inserting, although his group 6 may do everything. Object 2 has a
    // row of the group, 3 one of everybody (1), and 4 none, which leaves viewing.
    mainQuery().RunSQL(
        "Delete From UserRules\n"
        "Insert Into UserRules(ParentCode,ObjectID,CanView,CanInsert,CanEdit,CanDelete) Values(101,1,0,1,0,0)\n"
        "Insert Into UserRules(ParentCode,ObjectID,CanView,CanInsert,CanEdit,CanDelete) Values(6,1,1,1,1,1)\n"
        "Insert Into UserRules(ParentCode,ObjectID,CanView,CanInsert,CanEdit,CanDelete) Values(6,2,1,0,1,0)\n"
        "Insert Into UserRules(ParentCode,ObjectID,CanView,CanInsert,CanEdit,CanDelete) Values(1,3,1,1,1,0)\n");
    const TUserAccess viewOnly;
    EXPECT_EQ(company.local.GetUserAccess(1), (TUserAccess{false, true, false, false}));
    EXPECT_EQ(company.local.GetUserAccess(2), (TUserAccess{true, false, true, false}));
    EXPECT_EQ(company.local.GetUserAccess(3), (TUserAccess{true, true, true, false}));
    EXPECT_EQ(company.local.GetUserAccess(4), viewOnly);
    session().CurrentUserId = 999;  // deleted while he works: not even everybody's rule
    EXPECT_EQ(company.local.GetUserAccess(3), (TUserAccess{false, false, false, false}));
    session().CurrentUserId = -1;  // before the login
    EXPECT_EQ(company.local.GetUserAccess(3), viewOnly);
}

TEST(UserRights, ASupervisorWhoLostTheMarkIsNoneAtTheNextWindow) {
    OpenCompany company;
    // The session says supervisor, and the first call confirms it from the user's row. Once U15 is
    // 0 there, the next call takes the mark away without a new login.
    session().CurrentUserSupervisor = 1;
    company.local.GetUserAccess(1);
    EXPECT_EQ(session().CurrentUserSupervisor, 1);
    mainQuery().RunSQL("Update Users Set U15=0 Where U11=101");
    company.local.GetUserAccess(1);
    EXPECT_EQ(session().CurrentUserSupervisor, 0);
}

TEST(UserRights, AreAllGivenWhileTheBooksSaySoAndNotAScript) {
    OpenCompany company;
    const TUserAccess all{true, true, true, true};
    company.local.OptionList.Clear();
    // A value set through a form reaches the options but not the rights. Those change when the
    // Dictionary row is changed and RefreshOption has read it.
    TFormInfo().SetValue("Option.UserControl", "no");
    EXPECT_NE(company.local.GetUserAccess(4), all);
    companyQuery().RunSQL("Update Dictionary Set DicValue='No' Where DicName='UserControl'");
    company.local.RefreshOption();
    EXPECT_EQ(company.local.GetUserAccess(4), all);
    companyQuery().RunSQL("Update Dictionary Set DicValue='yes' Where DicName='UserControl'");
    company.local.RefreshOption();
    EXPECT_NE(company.local.GetUserAccess(4), all);
}

// Last year's books have the same wages and purchase prices. Whoever opens them may do there what the newest year says,
// or less.
TEST(UserRights, OfTheNewestYearHoldInAllYearsOfTheCompany) {
    OpenCompany company;
    // From oldest to newest, so place 2 is the year that decides.
    const QStringList years{"VokSimple1404", "VOKSimple", "Next"};
    // Its year 1407 is later than the 1406 of Next, so picking the newest by year name alone would
    // find the wrong books.
    const QString others = "Others";  // another company's, of the same name
    mainQuery().RunSQL(
        "Insert Into MenuProgram(ParentCode,Company,YearName,AppPath) Select 102,m.Company,y.YearName,y.AppPath From "
        "MenuProgram m Cross Join (Select '1404' As YearName,'VokSimple1404' As AppPath Union All Select '1406','Next' "
        "Union All Select '1407','Others') y Where m.AppPath='VOKSimple'");
    companyQuery().RunSQL("Backup Database VOKSimple To Disk='first.bak'");
    for (const QString& books : {years[0], years[2], others})
        companyQuery().RunSQL(sql("Restore Database %i From Disk='first.bak'", books));
    nameLastYear(*DmLocal().server().connect(years[2]), years[1]);
    const auto says = [](const QString& books, bool isOpen) {
        mainQuery().RunSQL(
            sql("Update %i.dbo.Dictionary Set DicValue=%s Where DicName='UserControl'", books, isOpen ? "no" : "yes"));
    };
    // With open = 5, years 0 and 2 say no: both are open to all, while year 1 keeps its own
    // stricter word. With open = 3 none is, because the newest year says yes.
    for (int open = 0; open < 8; ++open) {  // a bit for each year whose option gives everybody all
        for (int year = 0; year < 3; ++year) says(years[year], open >> year & 1);
        for (int year = 0; year < 3; ++year) {
            company.local.SetSysOptions();
            company.books.OpenDataBase(years[year]);
            const bool isOpenToAll = (open >> year & 1) && (open >> 2 & 1);
            EXPECT_EQ(session().UserControlOff, isOpenToAll) << open << years[year].toStdString();
            EXPECT_EQ(optionIs(u"UserControl", u"no"), isOpenToAll) << "menus read the option";
        }
    }
    // The newest year goes, and its rights stay.
    says(years[2], false);
    says(years[1], true);
    // Must come before the drop, while the catalog can still be read. VOKSimple now says no by
    // itself, yet the control stays on, as the newest year had it.
    leaveRightsBehind(years[2]);
    mainQuery().RunSQL("Drop Database [Next]");
    company.books.OpenDataBase(years[1]);
    EXPECT_FALSE(session().UserControlOff);
}

}  // namespace
