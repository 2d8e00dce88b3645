// Two programs at work in one data folder, or in an office: what both save in the same second stands there once, and
// right.
#include "admin/users/Users.h"
#include "driver/Bookkeeper.h"
#include "driver/Colleague.h"
#include "monkey/Monkey.h"
#include "support/QtPrinters.h"
#include "support/WholeProgram.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

namespace {

class TwoUsers : public testing::TestWithParam<const char*> {
protected:
    TwoUsers() {
        if (isOffice) m_desks = {m_office.emplace().newInstallation(), m_office->newInstallation()};
        Bookkeeper::works({folder()}, [&](Bookkeeper& she) {
            she.books(QString("Update Dictionary Set DicValue='%1' Where DicName='SoftwareKind'")
                          .arg(isOffice ? "network" : GetParam()));
            she.books(
                "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103')"
                "Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('991','a',1000,'99')");
            she.opens("دریافت چک").enters({"103002", "@FC16", "5501", "14050210", "", "", "500"}).presses("Ctrl+S Esc");
            she.looks([] {
                User user = readUser(0);
                user.name = "sara";
                user.newPassword = "s3cret78";
                user.supervisor = true;
                user.rights = readUser(WholeProgram::owner).rights;
                saveUser(user);
            });
        });
    }

    QString folder() const { return m_desks[0]; }

    // Each step of the work begins when both have done the one before.
    void together(std::initializer_list<std::function<void(Colleague&)>> steps) {
        Colleague first(m_desks[0], WholeProgram::owner), second(m_desks[1], WholeProgram::owner + 1);
        for (const auto& step : steps) {
            for (Colleague* colleague : {&first, &second}) colleague->finishes();
            for (Colleague* colleague : {&first, &second}) step(*colleague);
        }
    }

    void expect(const QString& statement, const QStringList& rows) {
        Bookkeeper::works({folder()},
                          [&](Bookkeeper& she) { EXPECT_EQ(she.books(statement), rows) << qPrintable(statement); });
    }

private:
    const bool isOffice = QByteArray(GetParam()) == "office";
    const QTemporaryDir m_folder;
    std::optional<NetworkOffice> m_office;
    std::array<QString, 2> m_desks{m_folder.path(), m_folder.path()};
};

const auto saves = [](Colleague& he) { he.presses("Ctrl+S"); };
const auto leaves = [](Colleague& he) { he.leaves(); };

auto opens(const QString& entry, const QStringList& texts) {
    return [=](Colleague& he) { he.chooses(entry), he.enters(texts); };
}

TEST_P(TwoUsers, SaveNewOnesInTheSameSecond) {
    const auto addsAGroup = [](Colleague& he) {
        he.chooses("تعریف کالا");
        he.presses("Ins");
        he.enters({"tea"});
    };
    together({opens("فاکتور فروش", {"", "", "991", "1", "", ""}), saves, leaves,
              opens("دریافت گروهی", {"", "", "103001", "500", ""}), saves, leaves, addsAGroup, saves,
              saves,  // again: the one who came second has another code now
              leaves});
    expect("Select Count(*),Count(Distinct FactorNum),Count(Distinct RasidNum) From Factor Where AType=9",
           {"2 | 2 | 2"});
    expect("Select F31,Count(*) From Documents Where VType=1 And SType=2 Group By F31 Order By F31",
           {"1 | 2", "2 | 2"});
    expect("Select MaterialCode From Material Where MaterialName='tea' Order By MaterialCode", {"11", "12"});
}

TEST_P(TwoUsers, SaveTheSameOneInTheSameSecond) {
    const auto changesTheInvoice = [](Colleague& he) {
        he.chooses("فاکتور فروش");
        he.presses("Ctrl+End");
        he.enters({"", "", "", QString::number(he.user)});
    };
    Bookkeeper::works({folder()}, [](Bookkeeper& she) {
        she.opens("فاکتور فروش").enters({"103002", "@MaterialCode", "991", "1", "", ""}).presses("Ctrl+S Esc");
    });
    together({opens("وصول چک", {"5501"}), saves, leaves, changesTheInvoice, saves, leaves});
    expect("Select Sum(Bedehkar) From Documents Where SubjectCode='102002'", {"500"});
    expect(
        "Select Count(*) From Factor f Where AType=9 And FactorNum=1 And "
        "C1=(Select Sum(Bedehkar) From Documents d Where d.RasidNum=f.RasidNum)",
        {"1"});
}

INSTANTIATE_TEST_SUITE_P(, TwoUsers, testing::Values("single", "network", "office"),
                         [](const auto& kind) { return std::string(kind.param); });

}  // namespace
