// Which fiscal year a start proposes.
#include "shell/company/Companies.h"

#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "support/OpenCompany.h"

#include <gtest/gtest.h>

// The fiscal years here begin in the seventh month, so the year in the date isn't enough:
// 1405/02/10 lies between 1404/07/01 and 1405/06/31 and belongs to 1404. 1410/01/01 lies in none
// of them and gets the newest, 1406.
TEST(Companies, TheYearOfTheWorkingDateIsProposedElseTheNewest) {
    OpenCompany company;
    companyQuery().RunSQL(
        "Delete From [Year] Insert Into [Year](YearNum,AzTarikh,TaTarikh) Values(1404,'1404/07/01','1405/06/31'),"
        "(1405,'1405/07/01','1406/06/31'),(1406,'1406/07/01','1407/06/31')");
    // Copies the entry there is, once for 1404 and once for 1406, so that all three years can be
    // proposed.
    mainQuery().RunSQL(
        "Insert Into MenuProgram(ParentCode,Application,AppForm,Company,YearName,AppPath,Sorting) Select m.ParentCode,"
        "m.Application,m.AppForm,m.Company,y.YearName,m.AppPath,y.Place From MenuProgram m, (Select '1404' As YearName, "
        "-1 As Place Union All Select '1406', 9) y");
    // 2026/04/30 is the same day as 1405/02/10, so the first and last cases must agree.
    const std::pair<const char*, const char*> days[] = {{"1405/02/10", "1404"},
                                                        {"1405/07/01", "1405"},
                                                        {"1406/06/31", "1405"},
                                                        {"1410/01/01", "1406"},
                                                        {"2026/04/30", "1404"}};  // chosen in an English window
    for (const auto& [day, year] : days) {
        session().StartWorkingDate = day;
        EXPECT_EQ(proposedYear(), year) << day;
    }
}
