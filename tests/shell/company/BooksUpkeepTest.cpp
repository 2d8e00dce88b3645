// What the start form does to the books when a company opens, and the check of invoices against their vouchers.
#include "actions/engines/stock/InvoiceCheck.h"
#include "catalog/users/AtWork.h"
#include "dialogs/FindingsWindow.h"
#include "session/Services.h"
#include "shell/company/MenuForm.h"
#include "support/AtWorkElsewhere.h"
#include "support/OpenCompany.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

// Statements run against the company's books. value() reads the column named v, so its statements
// have to name their result that way.
class BooksUpkeep : public testing::Test {
protected:
    // Some statements hold Persian text, hence the reading as UTF-8.
    void run(const char* statement) { companyQuery().RunSQL(QString::fromUtf8(statement)); }
    QString value(const char* statement) {
        return companyQuery().ExecSQLScaler(QString::fromUtf8(statement), QStringLiteral("v"));
    }
    OpenCompany company;
};

}  // namespace

// Each voucher has its age in days as its number, so the number tells which ones were locked. Kind
// 3 is the locked one.
TEST_F(BooksUpkeep, LocksVouchersByTheirAge) {
    const QDate today = QDate::currentDate();
    session().GregorianDateMode = true;  // the books stay Solar
    for (const int age : {11, 10, 9}) {
        companyQuery().RunSQL(sql("Insert Into Sanads(SanadYear,SanadNum,SanadDate,SanadKind) Values(1405,%n,%s,0)",
                                  age, dateText(shamsiDay(today.addDays(-age)))));
    }
    // Ten days as an argument lock what is older than ten days: 11 goes, 10 and 9 stay open.
    lockOldVouchers(10);
    EXPECT_EQ(value("Select count(*) v From Sanads Where SanadKind=3 And SanadNum=11"), QStringLiteral("1"));
    EXPECT_EQ(value("Select count(*) v From Sanads Where SanadKind=3"), QStringLiteral("1"));
    DmLocal().OptionList.AddItem(QStringLiteral("GHDAY"), QStringLiteral("10"));
    DmLocal().OptionList.SetByName(QStringLiteral("GHDAY"), QStringLiteral("10"));
    // With 0 as the argument the number of days comes from the option GHDAY, and 10 is locked as
    // well. That makes two, with 9 still open.
    lockOldVouchers(0);  // by the option the day itself is locked too
    EXPECT_EQ(value("Select count(*) v From Sanads Where SanadKind=3"), QStringLiteral("2"));
}

// Vouchers 0 to 3 are 20 days old and 10 to 13 are 2 days old, each with a kind from 0 to 3 in
// that order. The invoices have the same numbers and dates, with kinds 0 and 1 in turn.
TEST_F(BooksUpkeep, OpensOnlyWhatItsAgeClosed) {
    const QString old = dateText(shamsiDay(QDate::currentDate().addDays(-20))),
                  young = dateText(shamsiDay(QDate::currentDate().addDays(-2)));
    for (int kind = 0; kind <= 3; ++kind)
        for (const auto& [number, date] : {std::pair{kind, old}, {10 + kind, young}}) {
            companyQuery().RunSQL(
                sql("Insert Into Sanads(SanadYear,SanadNum,SanadDate,SanadKind) Values(1405,%n,%s,%n)", number, date,
                    kind));
            companyQuery().RunSQL(
                sql("Insert Into Factor(FactorNum,FactorDate,FactorKind) Values(%n,%s,%n)", number, date, kind % 2));
        }
    // Sets both options to the same number of days, runs the upkeep and returns the kinds in order
    // of number: vouchers first, then invoices. In each group the first four digits are the old
    // ones and the last four the young ones.
    const auto states = [&](const char* days) {
        for (const char* option : {"GHDAY", "GHDAYFAC"})
            DmLocal().OptionList.SetByName(QString::fromLatin1(option), QString::fromLatin1(days));
        lockOldVouchers(0);
        return companyQuery().ExecSQL("Select SanadKind From Sanads Order By SanadNum", "SanadKind").join(QString()) +
               u' ' +
               companyQuery().ExecSQL("Select FactorKind From Factor Order By FactorNum", "FactorKind").join(QString());
    };
    EXPECT_EQ(states("0"), "01230123 01010101");
    // Only the old group is past ten days. Of its vouchers 0 and 2 turn into 3 while kind 1 stays,
    // and its invoices all become 1.
    EXPECT_EQ(states("10"), "31330123 11110101");  // a draft may be out of balance
    // A second run must change nothing, and above all must not take the locked kind for the one to
    // go back to.
    EXPECT_EQ(states("10"), "31330123 11110101");
    run("Update Sanads Set SanadKind=0 Where SanadNum=2");  // a supervisor corrects it
    // At 30 days the old group is no longer covered and goes back to its former kinds. Voucher 2
    // keeps the 0 it was given by hand instead of going back to 2, and voucher 3 stays 3, as age
    // had not closed it.
    EXPECT_EQ(states("30"), "01030123 01010101");
    // One day covers both groups, and drafts are again left out.
    EXPECT_EQ(states("1"), "31333133 11111111");
    // Voucher 2 goes back to 0 here as well, the kind it had when it was closed last.
    EXPECT_EQ(states("0"), "01030123 01010101");
}

// These vouchers are already of kind 3 and carry -1 in KindBefore, so the kind they had before
// isn't known. The ages 2 and 20 are their numbers too, so the younger one comes first in the
// result.
TEST_F(BooksUpkeep, OpensWhatAnEarlierProgramClosedOnlyWhereAgeCoversIt) {
    const auto close = [&](const char* days) {
        DmLocal().OptionList.SetByName(QStringLiteral("GHDAY"), QString::fromLatin1(days));
        lockOldVouchers(0);
        return companyQuery().ExecSQL("Select SanadKind From Sanads Order By SanadNum", "SanadKind").join(QString());
    };
    const auto comeFromThere = [&] {
        run("Delete From Sanads");
        for (const int age : {2, 20})
            companyQuery().RunSQL(
                sql("Insert Into Sanads(SanadYear,SanadNum,SanadDate,SanadKind,KindBefore) Values(1405,%n,%s,3,-1)",
                    age, dateText(shamsiDay(QDate::currentDate().addDays(-age)))));
    };
    comeFromThere();
    EXPECT_EQ(close("10"), "33");
    // Ten days covered the voucher of 20 days, which opens as 0 once the option is off. The one of
    // 2 days was never covered and stays closed.
    EXPECT_EQ(close("0"), "30");
    comeFromThere();
    // With no days set beforehand there is no age that could have closed them, so both stay.
    EXPECT_EQ(close("0"), "33");
    EXPECT_EQ(close("10") + close("0"), "3333");
}

TEST_F(BooksUpkeep, RemindsEachUserOfChequesOnceADay) {
    clearMarker(Marker::DailyFormsDay);
    DmLocal().OptionList.SetByName(QStringLiteral("ShowLstChk"),
                                   value("Select DicValue v From Dictionary Where DicName='ShowLstChk'"));
    // Sets the user's switch, makes him the current user and lets the start form open its daily
    // forms. The exchange empties the list of opened windows, so each result holds what its own
    // call opened.
    const auto opened = [&](int user, const char* mark) {
        mainQuery().RunSQL(sql("Update Users Set AsnadSee=%s Where U11=%n", mark, user));
        session().CurrentUserId = user;
        openDailyForms(readStartForm(5002));
        return std::exchange(company.windows.opened, {}).join(u' ').remove(u'|').toStdString();
    };
    const int self = session().CurrentUserId;
    EXPECT_EQ(opened(self, "False"), "");
    // Cleared so that the run with the switch off can't count as today's reminder.
    clearMarker(Marker::DailyFormsDay);
    EXPECT_EQ(opened(self, "True"), "ChequesInHand ChequesPayable");
    EXPECT_EQ(opened(self, "True"), "");
    // The marker holds a day and, on the next line, the number of a user reminded on it. An entry
    // for another day must not hold the forms back.
    setMarker(Marker::DailyFormsDay, "1405/01/01\n" + QString::number(self));
    EXPECT_EQ(opened(self, "True"), "ChequesInHand ChequesPayable");
    EXPECT_EQ(opened(self, "True"), "");
}

TEST_F(BooksUpkeep, ReleasesLocksOnlyWhenNobodyElseWorks) {
    setMarker(Marker::NetworkClient);
    DmLocal().OptionList.SetByName(QStringLiteral("SoftwareKind"), QStringLiteral("network"));
    // Replaces user x by one who is logged on or not, then releases what may be released.
    const auto colleague = [](int loggedOn) {
        mainQuery().RunSQL(
            sql("Delete From Users Where U5='x' Insert Into Users(U5,ParentCode,U9) "
                "Values('x',6,%n)",
                loggedOn));
        releaseStaleLocks();
    };
    run("Insert Into Saf(UserCode) Values(101),(102) Insert Into Sanads(SanadYear,SanadNum,UserLock) Values(1405,7,102)");
    colleague(1);
    // A sum instead of a count, because it tells whose row is left: the one of 101 went and the
    // one of 102 stayed.
    EXPECT_EQ(value("Select sum(UserCode) v From Saf"), QStringLiteral("102"));
    EXPECT_EQ(value("Select UserLock v From Sanads Where SanadNum=7"), QStringLiteral("102"));
    // With nobody else logged on the locks of 102 are released too.
    colleague(0);
    EXPECT_EQ(value("Select count(*) v From Saf"), QStringLiteral("0"));
    EXPECT_EQ(value("Select UserLock v From Sanads Where SanadNum=7"), QStringLiteral("0"));
}

// Who is at work is told here by files that a running program holds in the folder at-work, named
// by user and company. User 102 holds one for this company, 103 only one for another, so in these
// books 103 counts as gone.
TEST_F(BooksUpkeep, ReleasesWhatAProgramThatIsGoneLeftInASharedFolder) {
    DmLocal().OptionList.SetByName(QStringLiteral("SoftwareKind"), QStringLiteral("network"));
    run("Insert Into SafF(UserCode) Values(103) Insert Into Factor(FactorNum,SanadYear,UserLock) Values(5,1405,103)");
    run("Insert Into Sanads(SanadYear,SanadNum,UserLock) Values(1405,7,102),(1405,8,101)");
    run("Insert Into Sahm(SanadYear,FactorNum,UserLock) Values(1405,5,103)");
    // One lock of each user: row 1 has to drop to 0 and row 2 to keep its lock, which makes the
    // sum of 102 below.
    run("Create Table Rentals(Id int,UserLock int) Insert Into Rentals Values(1,103),(2,102)");  // a shop's own
    QFile colleague(dataRoot() + "/at-work/102@voksimple");
    signIn(103, "Other");  // he works elsewhere by now
    QFile elsewhere(dataRoot() + "/at-work/103@other");
    // The test goes on as 101 in this company after the sign-in of 103 to the other.
    signIn(101, "VOKSimple");
    ASSERT_TRUE(holdMark(elsewhere));
    // Scanned into sale 6, which has another unit, by one who is gone and by one at work; c was saved with it. Last
    // year's sale of d was coming back.
    run("Insert Into Serial(SerialNo,MaterialCode,FlagSale,ActiveYearF,STypeF,ATypeF,FactorNumF,UserLock) Values"
        "('a','12',1,1405,1,9,6,103),('b','12',1,1405,1,9,6,102),('c','12',1,1405,1,9,6,103) "
        "Insert Into FactorRow(SanadYear,SType,AType,FactorNum,MaterialCode,FC9) Values(1405,1,9,6,'12','c') "
        "Insert Into Serial(SerialNo,MaterialCode,FlagSale,ActiveYearF,STypeF,ATypeF,FactorNumF,FlagSaleBF,ActiveYearBF,STypeBF,"
        "ATypeBF,FactorNumBF,UserLock) Values('d','12',1,1404,1,9,3,1,1405,1,10,2,103)");
    // The purchase of e got another item after e had come back.
    run("Insert Into Serial(SerialNo,MaterialCode,FlagSale,ActiveYearF,STypeF,ATypeF,FactorNumF,FlagSaleBF,ActiveYearBF,STypeBF,"
        "ATypeBF,FactorNumBF) Values('e','13',1,1405,1,9,7,1,1405,1,10,3) "
        "Insert Into FactorRow(SanadYear,SType,AType,FactorNum,MaterialCode,FC9) Values(1405,1,9,7,'12','e'),(1405,1,10,3,'12','e')");
    // Asserted, since without the held file 102 would count as gone and the checks below would
    // fail for the wrong reason.
    ASSERT_TRUE(holdMark(colleague));
    releaseStaleLocks();
    EXPECT_EQ(value("Select count(*) v From SafF"), QStringLiteral("0"));
    EXPECT_EQ(value("Select UserLock v From Factor Where FactorNum=5"), QStringLiteral("0"));
    EXPECT_EQ(value("Select UserLock v From Sahm Where FactorNum=5"), QStringLiteral("0"));
    EXPECT_EQ(value("Select Sum(UserLock) v From Rentals"), QStringLiteral("102"));
    EXPECT_EQ(value("Select UserLock v From Sanads Where SanadNum=7"), QStringLiteral("102"));
    EXPECT_EQ(value("Select UserLock v From Sanads Where SanadNum=8"), QStringLiteral("0"));
    // Units that are sold and not marked as come back, in a fixed order so that they can be
    // compared as one text.
    const auto soldUnits = [] {
        return companyQuery()
            .ExecSQL("Select SerialNo From Serial Where FlagSale=1 And IsNull(FlagSaleBF,0)=0 Order By 1", "SerialNo")
            .join(u' ');
    };
    EXPECT_EQ(soldUnits(), QStringLiteral("b c d"));
    // Closing the file gives up the hold, so from here 102 is gone as well. The next release frees
    // b and the lock on voucher 7.
    colleague.close();
    releaseStaleLocks();
    EXPECT_EQ(soldUnits(), QStringLiteral("c d"));
    // Sale 7 and return 3 make 10, so both numbers of e have outlived the two releases.
    EXPECT_EQ(value("Select FactorNumF+FactorNumBF v From Serial Where SerialNo='e'"), QStringLiteral("10"));
    EXPECT_EQ(value("Select UserLock v From Sanads Where SanadNum=7"), QStringLiteral("0"));
}

// In SQL a comparison with null is neither true nor false, so a row with a null drops out of
// conditions on that column. The nulls are written out in the inserts because a column left out
// would take its default instead.
TEST_F(BooksUpkeep, RepairsNullsThatNoStatementWouldFind) {
    run("Insert Into Material(MaterialCode,MaterialName,M1,M7,M18) Values('777','x',null,null,null)");
    run("Insert Into Documents(SanadYear,SanadNum,NotSum,F50) Values(1405,1,null,null)");
    repairBooks();
    EXPECT_EQ(value("Select count(*) v From Material Where M1 is null or M7 is null or M18 is null"),
              QStringLiteral("0"));
    EXPECT_EQ(value("Select count(*) v From Documents Where NotSum=0 And F50='0'"), QStringLiteral("1"));
}

TEST_F(BooksUpkeep, FindsInvoicesThatDisagree) {
    // 1: fine; 2: no rows and no voucher; 3: row total wrong, another account and amount in the voucher
    run("Insert Into Factor(FactorNum,SanadYear,AType,SType,VType,SubjectCode,SumFactor,ATypeText,STypeText) Values"
        "(1,1405,9,1,1,'103001',987.9,'فروش','فاکتور'),(2,1405,9,1,1,'103001',10,'فروش','فاکتور'),"
        "(3,1405,9,1,1,'103001',500,'فروش','فاکتور'),(4,1405,1,1,1,'103001',500,'دیگر','فاکتور')");
    // Three at 1000 make 3000. The price of 3001 in invoice 1 has to pass as rounding, while 3002
    // in invoice 3 is a wrong total.
    run("Insert Into FactorRow(FactorNum,SanadYear,AType,SType,VType,FCount,Fi,Price) Values"
        "(1,1405,9,1,1,3,1000,3001),(3,1405,9,1,1,3,1000,3002),(4,1405,1,1,1,1,1,1)");
    run("Insert Into Documents(SanadYear,AType,SType,VType,MadrakNo,SubjectCode,Bedehkar,Bestankar,RasidNum) Values"
        "(1405,9,1,1,1,'103001',987.2,0,55),(1405,9,1,1,3,'999',400,0,55),(1405,9,1,1,3,'998',0,400,56)");
    QStringList found;
    services().findingsViewer = [&](const QString&, const QStringList& lines) { found = lines; };
    // Takes in the kinds 9 and 10. Invoice 4 has no voucher either, but its AType is 1, so it must
    // not be among the findings.
    checkInvoices(QStringLiteral("9-10"));
    // Reset before the first assertion, because a failed ASSERT leaves the test at once and the
    // viewer would go on referring to a list that is gone.
    services().findingsViewer = nullptr;
    ASSERT_EQ(found.size(), 6) << qPrintable(found.join(u'\n'));
    EXPECT_TRUE(found[0].startsWith(QStringLiteral("1- ")));
    EXPECT_TRUE(found[1].contains(QStringLiteral("فاقد ریز فاکتور")));
    EXPECT_TRUE(found[2].contains(QStringLiteral("فاقد سند")));
    EXPECT_TRUE(found[5].contains(QStringLiteral("تداخل")));
}

// A field can hold several names joined by dashes, and some of them are switches that open no
// form. With NoDailyForms set, plain A and B open nothing, but a field with a dash still opens its
// forms: the third case gives A and C, not B.
TEST_F(BooksUpkeep, DailyFormsAreToldFromSwitches) {
    const struct {
        const char *daily, *pay;
        bool allowed;
        const char* opened;
        bool serialQueue = false;
    } cases[] = {{"A", "B", true, "A B"},
                 {"A", "B", false, ""},
                 {"^A-Service-C", "B", false, "A C"},
                 {"A-CallerID", "B-ReciveSMS", false, "A B"},
                 {"SerialQue", "B", true, "", true},
                 {"A-SerialQue", "", true, "A", true},
                 {"Note", "B", true, ""}};
    DmLocal().OptionList.SetByName(QStringLiteral("ShowLstChk"), QStringLiteral("yes"));
    mainQuery().RunSQL("Update Users Set AsnadSee='True'");
    for (const auto& row : cases) {
        mainQuery().RunSQL(
            sql("Update Objects Set AsnadDName=%s,AsnadPName=%s Where ObjectID=5002", row.daily, row.pay));
        // Without this the first case that opens something would use up the day for those after
        // it.
        clearMarker(Marker::DailyFormsDay);
        row.allowed ? clearMarker(Marker::NoDailyForms) : setMarker(Marker::NoDailyForms);
        const StartFormSettings settings = readStartForm(5002);
        openDailyForms(settings);
        EXPECT_EQ(std::exchange(company.windows.opened, {}).join(u' ').remove(u'|').toStdString(), row.opened)
            << row.daily;
        EXPECT_EQ(settings.serialQueue, row.serialQueue) << row.daily;
        // The case that starts with ^ is also the one that names Service, so one condition serves
        // both checks.
        EXPECT_EQ(settings.asksForInvoiceCheck, row.daily[0] == '^');
        EXPECT_EQ(settings.Service == u"Service", row.daily[0] == '^');
    }
    EXPECT_EQ(session().FKala, QStringLiteral("kala"));
}
