#include "support/OpenCompany.h"

#include <gtest/gtest.h>

namespace {

TEST(UserRights, ComeFromTheUserThenHisGroupThenEverybody) {
    OpenCompany company;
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
    TFormInfo().SetValue("Option.UserControl", "no");
    EXPECT_NE(company.local.GetUserAccess(4), all);
    companyQuery().RunSQL("Update Dictionary Set DicValue='No' Where DicName='UserControl'");
    company.local.RefreshOption();
    EXPECT_EQ(company.local.GetUserAccess(4), all);
    companyQuery().RunSQL("Update Dictionary Set DicValue='yes' Where DicName='UserControl'");
    company.local.RefreshOption();
    EXPECT_NE(company.local.GetUserAccess(4), all);
}

}  // namespace
