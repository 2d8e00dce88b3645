// A shop goes into its second year, corrects the first one late, and tries a second company. By keys alone, with
// figures that were worked out by hand.
#include "actions/library/books/BookFaults.h"
#include "admin/backup/Restore.h"
#include "admin/years/CompanyDatabases.h"
#include "admin/years/NewYear.h"
#include "catalog/DmLocal.h"
#include "catalog/users/PasswordHash.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/company/wizard/CompanyRegister.h"
#include "support/QtPrinters.h"
#include "support/network/NetworkOffice.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <QTimer>

namespace {

// Plays the shop's bookkeeping through the change of years: papers are typed in 1405, carried over
// into 1406 and 1407, corrected late and carried over again. The books of 1405 lie in VOKSimple,
// those of a later year in a database of their own such as VOKSimple1406. Most tests begin with
// the same few papers, so their expected balances build on the same figures, and then read windows
// or query the books. Queries without a database name go to the books that are open, which makes
// the last change of year part of what a check means.
void runs(Bookkeeper& she, const QString& function, const QString& p1 = {}, const QString& p2 = {}) {
    // Queued with a timer, so that looks() returns before the function opens its window; the keys
    // for that window come afterwards. The copies in the capture are needed because the inner call
    // happens when this function has already returned.
    she.looks([=] { QTimer::singleShot(0, [=] { services().definitions->run(function, p1, p2, {}); }); });
}

// The price is not typed. It comes from M3 of the material, 900, so four pens make 3,600.
void sellsPens(Bookkeeper& she, const QString& count) {
    she.opens("فاکتور فروش")
        .enters({"103002", "@MaterialCode", "100001", count, "", ""})
        .presses("Ctrl+S Esc")
        .isInMainWindow();
}

// Figures that the tests rely on: ten pens bought at 700 are 7,000 owed to 301001, less the cheque
// of 300. Four sold at 900 are 3,600 owed by 103002, less the cheque of 500. Six pens stay in
// stock, worth 4,200.
void worksTheFirstYear(Bookkeeper& she) {
    she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
    she.opens("فاکتور خرید").enters({"301001", "@MaterialCode", "100001", "10", "700", ""}).presses("Ctrl+S Esc");
    sellsPens(she, "4");
    she.opens("دریافت چک").enters({"103002", "@FC16", "5501", "14060210", "", "", "500"}).presses("Ctrl+S Esc");
    she.opens("صدور چک").enters({"301001", "@FC16", "7701", "14060220", "", "", "300"}).presses("Ctrl+S Esc");
}

// Accounts that come to zero are left out, so a list also proves that no other account has a
// balance. Bedehkar counts as plus and Bestankar as minus.
QStringList balances(Bookkeeper& she) {
    return she.books(
        "Select SubjectCode+' '+Cast(Cast(Sum(Bedehkar-Bestankar) As int) As nvarchar(20)) From Documents "
        "Group By SubjectCode Having Sum(Bedehkar-Bestankar)<>0 Order By SubjectCode");
}

void seesStock(Bookkeeper& she, const QString& row) {
    she.chooses("ارزش موجودی").isIn("").presses("Ctrl+Enter").isIn("ارزش موجودی");
    she.seesRows("MaterialCode | Mojodi | Arzesh", {row}).presses("Esc");
}

// Expects the papers of worksTheFirstYear and leaves the session in 1406 with one pen sold, on
// which correctsTheOldYear counts.
void opensTheNextYear(Bookkeeper& she) {
    const QStringList before = she.books("Select * From Documents");
    seesStock(she, "100001 | 6 | 4,200");
    she.chooses("سال مالی جدید").isIn("سال مالي جديد").picture("years-new-year").presses("Ctrl+Enter");
    she.reads("1406").presses("Enter");
    // Opening a year must leave the lines of the old one as they were.
    EXPECT_EQ(she.books("Select * From Documents"), before);
    changesTo(she, "1406");
    she.looks([] {
        EXPECT_EQ(session().WorkingDate, "1406/01/01");
        // The new database file has to get the same permissions as the old one.
        EXPECT_EQ(QFile::permissions(fileOfDatabase("VOKSimple1406")), QFile::permissions(fileOfDatabase("VOKSimple")));
    });
    seesStock(she, "100001 | 6 | 4,200");
    // What was earned is closed into 503: 3,600 from sales less 4 × 700 for the pens sold is 800.
    // The six figures add up to zero: 3100 + 500 + 4200 - 6700 - 300 - 800.
    EXPECT_EQ(balances(she),
              (QStringList{"103002 3100", "104001 500", "114 4200", "301001 -6700", "302002 -300", "503 -800"}));
    she.opens("چک‌های در دست").seesRows("FC16 | Price", {"5501 | 500"}).presses("Esc");
    she.opens("چک‌های پرداختنی").seesRows("FC16 | Price", {"7701 | 300"}).presses("Esc");
    const QStringList opening = balances(she);
    she.opens("موجودی اول دوره").presses("Ctrl+End").seesRows("MaterialCode | FCount | Fi", {"100001 | 6 | 700"});
    she.presses("Ctrl+S Esc").isInMainWindow();
    EXPECT_EQ(balances(she), opening);  // saved again, posted once
    she.chooses("فاکتورها و اسناد").isIn("کنترل فاکتورها").reads("موردی یافت نشد").presses("Esc");
    sellsPens(she, "1");
    EXPECT_EQ(she.books("Select SanadNum From Documents Where SubjectCode In ('601','104001') Order By SanadNum"),
              (QStringList{"1", "2"}));  // not in the opening voucher, though of its day
}

// Changes 1405 after 1406 has been worked in. The second carry-over has to renew what came from
// the old year and keep the sale made in the new one.
void correctsTheOldYear(Bookkeeper& she) {
    changesTo(she, "1405");
    she.looks([] { EXPECT_TRUE(session().WorkingDate.startsWith("1405")); });
    // Five pens instead of four in the last invoice, so five are left in 1405.
    she.opens("فاکتور فروش").presses("Ctrl+End").enters({"@FCount", "5"}).presses("Ctrl+S Esc");
    seesStock(she, "100001 | 5 | 3,500");
    // An account and a project that 1406 does not know yet, and that have to come over as well.
    she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103003','Late','103')");
    she.books("Insert Into Project (ProjectCode,ProjectName) Values ('77','Roof')");
    carriesOverAgain(she);
    she.reads("1406").presses("Enter");
    changesTo(she, "1406");
    seesStock(she, "100001 | 4 | 2,800");  // five came over, one was sold here
    // 103002: 5 × 900 - 500 carried, and 900 for the sale of 1406. 503: 4,500 - 3,500. The sale of
    // 1406 is still in 601, and 114 still has the opening 5 × 700, because that year is not
    // closed.
    EXPECT_EQ(balances(she), (QStringList{"103002 4900", "104001 500", "114 3500", "301001 -6700", "302002 -300",
                                          "503 -1000", "601 -900"}));
    EXPECT_EQ(she.books("Select SubjectName From Subject Where SubjectCode='103003'"), QStringList{"Late"});
    EXPECT_EQ(she.books("Select Nsub From Subject Where SubjectCode='103'"), QStringList{"3"});
    EXPECT_EQ(she.books("Select ProjectName From Project Where ProjectCode='77'"), QStringList{"Roof"});
    she.looks([] { EXPECT_EQ(bookFaults(), QStringList()); });
}

// The new company begins with the stock of 1406: four pens less the two sold here leave two. Going
// back to 1406 shows that its own four are untouched.
void triesASecondCompany(Bookkeeper& she) {
    she.chooses("شرکت جدید").isIn("شرکت جديد").types("شعبه دو").picture("years-new-company").presses("Ctrl+Enter");
    she.reads("ایجاد گردید").presses("Enter");
    changesTo(she, "شعبه دو 1406");
    sellsPens(she, "2");
    seesStock(she, "100001 | 2 | 1,400");
    she.chooses("پشتیبان‌گیری").isIn("پشتیبان").presses("Enter").isInMainWindow();
    she.looks([] { EXPECT_TRUE(noticeOnTop().contains("VokSimpleA1406")) << noticeOnTop().toStdString(); });
    changesTo(she, "1406");
    seesStock(she, "100001 | 4 | 2,800");

    she.looks([] {
        DmLocal().connection().run(sql("Update Users Set U2=%s", hashPassword("s3cret")));
        DmLocal().connection().run(  // a year that lies in the same books
            "Insert Into MenuProgram(ParentCode,Application,AppForm,Company,YearName,AppPath,Sorting) Select ParentCode,"
            "Application,AppForm,Company,'1407',AppPath,Sorting+1 From MenuProgram Where AppPath='VokSimpleA1406'");
    });
    // Two entries now point at the same database, so the question must name the year 1407 too: it
    // would lose its books along with the branch.
    she.opens("حذف شرکت").picture("years-delete").types("شعبه").presses("Enter").reads("شعبه دو").reads("1407");
    she.presses("Y");
    // A text with quotes in it is not the password. The database must still be there after it.
    she.isIn("کد مسئول").enters({"' Or ''='"}).isIn("").presses("Enter");
    she.looks([] { EXPECT_TRUE(DmLocal().server().hasCatalog("VokSimpleA1406")); });
    she.isIn("حذف شرکت").presses("Enter").reads("شعبه دو").presses("Y").isIn("کد مسئول").enters({"s3cret"});
    she.reads("حذف گردید").presses("Enter").isIn("حذف شرکت").presses("Esc");
    she.looks([] { EXPECT_FALSE(DmLocal().server().hasCatalog("VokSimpleA1406")); });
    // Both entries of the deleted database are gone, the second one by the shared AppPath.
    EXPECT_EQ(she.books("Select AppPath From VOK.dbo.MenuProgram Order By MenuNum"),
              (QStringList{"VOKSimple", "VOKSimple1406"}));
}

// The four parts run in one program and in this order, as each takes its figures from what the one
// before it left.
void goesThroughTheYears(const QString& folder) {
    Bookkeeper::works({folder}, [](Bookkeeper& she) {
        worksTheFirstYear(she);
        opensTheNextYear(she);
        correctsTheOldYear(she);
        triesASecondCompany(she);
    });
}

TEST(Years, TheSecondYearAndASecondCompany) {
    // The temporary object lives to the end of the full expression, so its folder is removed only
    // after the whole run.
    goesThroughTheYears(QTemporaryDir().path());
}

TEST(Years, TheSameOnAServerInTheNetwork) {
    NetworkOffice office;
    goesThroughTheYears(office.newInstallation());
}

// The shop has hired her this year. Last year's books have the same wages and purchase prices.
TEST(Years, ASellerSeesNoMoreInLastYearsBooksThanInThisYears) {
    const QTemporaryDir folder;
    constexpr int owner = 101, seller = 102;
    const QString vouchers = "سند حسابداری";
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.opens("کاربران").presses("Ctrl+N").enters({"sara", "سارا", "s3cret", "s3cret"});
        she.presses("Ctrl+S").notices("با موفقیت").presses("Esc").isInMainWindow();
        carriesOver(she).reads("1406").presses("Enter").isInMainWindow();
    });
    // A "yes" shuts the seller out of the vouchers of that year. A "yes" in this year counts for
    // last year's books too, so these are open to her only when both say "no".
    struct {
        const char *lastYear, *thisYear;
        bool seesLastYear, seesThisYear;
    } const options[] = {{"no", "yes", false, false}, {"yes", "no", false, true}, {"no", "no", true, true}};
    for (const auto& [lastYear, thisYear, seesLastYear, seesThisYear] : options) {
        // The owner goes through the same settings and sees the vouchers each time, which shows
        // that the settings bind only the seller.
        for (const int user : {owner, seller}) {
            SCOPED_TRACE(std::string(lastYear) + thisYear + std::to_string(user));
            Bookkeeper::works({.folder = folder.path(), .user = user}, [&](Bookkeeper& she) {
                const QString write = "Update %1.dbo.Dictionary Set DicValue='%2' Where DicName='UserControl'";
                she.looks([&] {
                    DmLocal().connection().run(write.arg("VOKSimple", lastYear));
                    DmLocal().connection().run(write.arg("VOKSimple1406", thisYear));
                });
                // Changes the year as well as asking, so the order of the three calls below
                // matters.
                const auto seesVouchersIn = [&](const QString& year) {
                    startsIn(she, year);
                    return she.menuEntries().contains(vouchers);
                };
                const bool isOwner = user == owner;
                EXPECT_EQ(seesVouchersIn("1405"), isOwner || seesLastYear) << "from the login";
                EXPECT_EQ(seesVouchersIn("1406"), isOwner || seesThisYear);
                // 1405 once more, now coming from 1406: the rights must be worked out anew and not
                // stay those of the year just left.
                EXPECT_EQ(seesVouchersIn("1405"), isOwner || seesLastYear) << "by F4";
            });
        }
    }
}

TEST(Years, TheNewestOneIsDeletedBesideADamagedOlderOne) {
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()},
                      [](Bookkeeper& she) { carriesOver(she).reads("1406").presses("Enter").isInMainWindow(); });
    // The program has ended by now, so the file can be written. ReadWrite does not shorten it:
    // only the first 5,000 bytes are spoilt, and the length stays.
    QFile older(folder.filePath("databases/VOKSimple_data.mdf"));
    ASSERT_TRUE(older.open(QIODevice::ReadWrite) && older.write(QByteArray(5000, 'x')) == 5000);
    older.close();
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.isInMainWindow().looks([] {
            // Deleting the newer books must not depend on the older ones being readable.
            deleteBooks("VOKSimple1406");
            EXPECT_FALSE(DmLocal().server().hasCatalog("VOKSimple1406"));
        });
    });
}

TEST(Years, ARefusedDayIsForgottenOnceItsMonthIsMended) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        const QString refusal = "روز وارد شده صحیح نمی باشد";
        // Six times Down goes from the first month to the seventh, which has 30 days in the
        // Persian calendar, so the 31 is refused. Up goes to the sixth, which has 31.
        she.chooses("سال مالی جدید").isIn("سال مالي جديد").presses("Tab Down Down Down Down Down Down Tab");
        she.types("31").presses("Ctrl+Enter").reads(refusal).presses("Shift+Tab Up");
        // The refusal has to be gone as soon as the month fits, without another try at opening the
        // year.
        she.looks([&] { EXPECT_FALSE(wordsIn(topWindow()).contains(refusal)); });
        she.presses("Esc").isInMainWindow();
    });
}

TEST(Years, AYearThatFailsLeavesNothingAndOtherBooksAreNeverWritten) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.isInMainWindow().looks([] {
            // The step fails on a table that does not exist. By then a database may have been
            // made, so the check below looks for what is left of it.
            EXPECT_THROW(openYear({{"Next", "Shop", "1406"}, "1406/01/01", "EmptyTable=NoSuchTable"}),
                         sqlserver::Error);
            EXPECT_FALSE(DmLocal().server().hasCatalog("Next"));
            // Two names of databases that are in use, and one that would lead out of the folder:
            // each must be refused.
            for (const char* name : {"VOK", "VOKSimple", "../x"})
                EXPECT_THROW(openYear({{name, "Shop", "1406"}, "1406/01/01", ""}), sqlserver::Error) << name;
        });
        // None of the failed attempts may leave an entry in the list of years.
        EXPECT_EQ(she.books("Select AppPath From VOK.dbo.MenuProgram"), QStringList{"VOKSimple"});
    });
}

TEST(Years, ServicesInAnOpeningStockAreAReasonToCarryItOverAgain) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        worksTheFirstYear(she);
        carriesOver(she).reads("1406").presses("Enter");
        // The opening stock before the service is added. The last check wants exactly these rows
        // back.
        const QStringList rows = she.books("Select MaterialCode,Price From VOKSimple1406.dbo.FactorRow");
        // Adds one service for 500 to the opening document and to CarriedStock, so that it looks
        // as if it had been carried over.
        she.books(  // as earlier programs did
            "Insert Into VOKSimple1406.dbo.FactorRow(FactorId,SanadYear,SType,AType,FactorNum,MaterialCode,FCount,Fi,Price) "
            "Select FactorId,SanadYear,SType,AType,FactorNum,'990001',1,500,500 From VOKSimple1406.dbo.Factor "
            "Insert Into VOKSimple1406.dbo.CarriedStock(SanadYear,MaterialCode,AnbarColCode,FCount,Fi) "
            "Values(1406,'990001','',1,500)");
        // leavesFor and not changesTo, because a question comes before the year is reached.
        leavesFor(she, "1406");
        she.reads("خدمات").reads("500").presses("Enter").isIn("سال مالي جديد").presses("Esc");  // and is asked again
        she.reads("خدمات").presses("Enter").isIn("سال مالي جديد").presses("Ctrl+Enter");
        she.reads("قبلاً").presses("Y").reads("1406").presses("Enter").isInMainWindow();
        she.looks([] { EXPECT_EQ(session().ActiveYear, "1406"); });
        EXPECT_EQ(she.books("Select MaterialCode,Price From FactorRow"), rows);
    });
}

// The program ended in the middle: the new database is there, and holds the whole old year.
TEST(Years, AYearThatWasBrokenOffBeginsAnew) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        worksTheFirstYear(she);
        she.looks([] {
            // Builds the state by hand: a full copy of the old year under the new name, and the
            // mark in Dictionary that names it as unfinished.
            const auto server = DmLocal().server().connect();
            server->run("BACKUP DATABASE VOKSimple TO DISK='Half.bak'");
            server->run("RESTORE DATABASE VOKSimple1406 FROM DISK='Half.bak'");
            DmLocal().connection().run(
                "Insert Into Dictionary(DicName,DicValue) Values('UnfinishedBooks','VOKSimple1406')");
        });
        carriesOver(she).reads("نیمه‌کاره").presses("Y").reads("1406").presses("Enter");
        // Dates are texts with the year in front, so '1405/12/29' < '1406' holds for each day of
        // the old year. None of its lines may have survived.
        EXPECT_EQ(she.books("Select Count(*) From VOKSimple1406.dbo.Documents Where SanadDate<'1406'"),
                  QStringList{"0"});
        EXPECT_EQ(she.books("Select AppPath From VOK.dbo.MenuProgram Order By MenuNum"),
                  (QStringList{"VOKSimple", "VOKSimple1406"}));
        // A further run must find a normal year and ask nothing about a broken one.
        carriesOverAgain(she).reads("1406").presses("Enter");
    });
}

TEST(Years, ASecondRunRevivesNoChequeAndMixesUpNoPeopleOrYears) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        worksTheFirstYear(she);
        carriesOver(she).reads("1406").presses("Enter");
        // Moves the cheque from hand to 102001 in the new year, dated on the opening day itself.
        // By its date alone the line could be taken for a part of the opening, and the cheque
        // would come back to hand.
        she.books(
            "Insert Into VOKSimple1406.dbo.Documents(SanadYear,SanadDate,SType,SubjectCode,Bedehkar,F7,F8,F9,F10,F12) "
            "Select 1406,'1406/01/01',3,'102001',500,F7,F8,F9,F10,F12 From ChkDList");
        // The same code is given to different people in the two years. The run has to ask, with
        // both names, before it goes on.
        she.books("Insert Into Subject(SubjectCode,SubjectName) Values('103003','Late')");
        she.books("Insert Into VOKSimple1406.dbo.Subject(SubjectCode,SubjectName) Values('103003','Other')");
        carriesOverAgain(she);
        she.reads("Late / Other").presses("Y").reads("1406").presses("Enter");
        // The target already holds the books of 1406, so it may not be opened as 1407.
        she.looks(
            [] { EXPECT_THROW(openYear({{"VOKSimple1406", "Shop", "1407"}, "1407/01/01", ""}), sqlserver::Error); });
        changesTo(she, "1406");
        EXPECT_EQ(she.books("Select SubjectCode From ChkDList"), QStringList{"102001"});
    });
}

TEST(Years, BalancesInCurrenciesComeOver) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // 103001 has 700 + 80 + 10 and 110001 has -790, so the voucher balances. The two spellings
        // of Euro have to come over as one balance of 3.
        she.books(
            "Insert Into Documents(SanadYear,SubjectCode,Bedehkar,BedehkarEx,ExchangeName) "
            "Values(1405,'103001',700,7,'Dollar'),(1405,'103001',80,2,'Euro'),"
            "(1405,'103001',10,1,'euro'),(1405,'110001',-790,0,Null)");
        she.looks([] {
            session().MultiCurrency = true;
            // The place in this list gives the number of the columns: Dollar is second and goes to
            // ArzMabEx2, Euro is third and goes to ArzMabEx3.
            session().CurrencyNames = {"Rial", "Dollar", "Euro"};
        });
        carriesOver(she).reads("1406").presses("Enter");
        // In order of BedehkarEx the Euro line with 3 comes before the Dollar line with 7.
        EXPECT_EQ(she.books("Select ArzMab2,ArzMabEx2,ArzMabEx3 From VOKSimple1406.dbo.Documents "
                            "Where SubjectCode='103001' Order By BedehkarEx"),
                  (QStringList{"0 | 0 | -3", "-700 | -7 | 0"}));
    });
}

TEST(Years, CarriedBalancesAreShownAndNeverCountTwice) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        worksTheFirstYear(she);
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        const QStringList carried = balances(she);
        she.looks([] { QTimer::singleShot(0, [] { ShowObject("Sanad", "1"); }); });
        she.isIn("سند").looks([] { EXPECT_FALSE(gridOnTop().rowState(1).CanEdit); });  // the next run would undo it
        she.presses("Esc");
        she.opens("مانده‌های اول دوره").picture("years-opening-balances");
        she.seesRows("SubjectCode | BroughtBed | BroughtBes",
                     {"103002 | 3,100 | 0", "104001 | 500 | 0", "301001 | 0 | 6,700", "302002 | 0 | 300",
                      "503 | 0 | 800", "114 | 4,200 | 0"});
        she.goesTo("SubjectCode", "114")
            .enters({"@Bestankar", "@SubjectCode", "103002", "3100"});  // once more, in a row of its own
        // 103002 already has its 3,100 from the old year. The save names the account, and after
        // Enter the books are as before.
        she.presses("Ctrl+S").reads("103002").presses("Enter");
        EXPECT_EQ(balances(she), carried);
        she.isIn("مانده‌های اول دوره")
            .isAt("Bedehkar")
            .enters({"0", "@SubjectCode", "110001", "250"})
            .presses("Ctrl+S Esc");
        const QStringList withCash = balances(she);
        // Two accounts more than before, 110001 being one of them.
        EXPECT_EQ(withCash.size(), carried.size() + 2);

        // The same 250 is now entered in 1405 as well, against 503.
        changesTo(she, "1405");  // where the cash was missing, too
        she.opens("مانده‌های اول دوره")
            .enters({"110001", "250", "@SubjectCode", "503", "@Bestankar", "250"})
            .presses("Ctrl+S Esc");
        carriesOverAgain(she).reads("110001").presses("Enter").reads("1406").presses("Enter");
        changesTo(she, "1406");
        // 110001 has 250 and not 500, although it was typed in both years. 503 has taken the other
        // side: 800 + 250.
        EXPECT_EQ(balances(she), (QStringList{"103002 3100", "104001 500", "110001 250", "114 4200", "301001 -6700",
                                              "302002 -300", "503 -1050"}));
    });
}

TEST(Years, OpeningStockThatWasTypedStaysAndGoodsOwedAreWorthWhatTheOldYearSaid) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // Reads the new year by its full name, so it can be asked while the old year is open.
        const auto opening = [&] {
            return she.books(
                "Select MaterialCode, FCountSign, Round(Price,0) From VOKSimple1406.dbo.FactorRow Order By MaterialCode");
        };
        // Two values in the order of the accounts, first 114 and then 950.
        const auto booked = [&] {
            return she.books(
                "Select Round(Sum(Bedehkar-Bestankar),0) From VOKSimple1406.dbo.Documents Where SubjectCode "
                "In ('114','950') Group By SubjectCode Order By SubjectCode");
        };
        // Writes rows straight into the old year. Kind 11 counts as coming in, any other as going
        // out with a negative FCountSign.
        const auto moves = [&](const char* item, int kind, int count, double price) {
            she.books(
                sql("Insert Into FactorRow(SanadYear,FactorDate,SType,AType,MaterialCode,FCount,FCountSign,Fi) "
                    "Values(1405,'1405/02/01',1,%n,%s,%n,%n,%n)",
                    kind, item, count, kind == 11 ? count : -count, price));
        };
        worksTheFirstYear(she);
        she.books(
            "Insert Into Material (MaterialCode,MaterialName) Values ('100002','Ink'),('100003','Pad'),('100004','Tape')");
        moves("100002", 11, 1, 100);
        moves("100002", 11, 2, 150);
        moves("100003", 11, 1, 50);
        moves("100003", 9, 3, 80);
        carriesOver(she).reads("1406").presses("Enter");
        // Ink: 1 × 100 + 2 × 150 = 400. Of the pads one came and three went, so two are owed, and
        // they are carried at no value.
        EXPECT_EQ(opening(), (QStringList{"100001 | 6 | 4200", "100002 | 3 | 400", "100003 | -2 | 0"}));
        EXPECT_EQ(booked(), (QStringList{"4600", "0"}));

        changesTo(she, "1406");
        // In the new year the pens are counted as 7 instead of 6, and one tape at 20 is added by
        // hand.
        she.opens("موجودی اول دوره").goesTo("MaterialCode", "100001").enters({""}).isAt("FCount").enters({"7"});
        she.presses("Ctrl+S Ctrl+N").enters({"100004", "1", "20"}).presses("Ctrl+S Esc");
        changesTo(she, "1405");
        moves("100002", 9, 1, 200);
        // The old year now has the same tape that was typed in the new one. It must not end up as
        // two.
        moves("100004", 11, 1, 20);
        // Twice, because a second run on unchanged books has to give the same result as the first.
        for (int run = 0; run < 2; ++run) {
            carriesOverAgain(she).reads("100001: 7 × 700").picture("years-typed-stock").presses("Enter");
            she.reads("1406").presses("Enter");
            EXPECT_EQ(opening(),
                      (QStringList{"100001 | 7 | 4900", "100002 | 2 | 300", "100003 | -2 | 0", "100004 | 1 | 20"}));
            // 114: 4900 + 300 + 0 + 20 = 5220. The seventh pen, which the old year does not have,
            // stands against 950 with 700. The ink left is two at 150, as the one bought at 100
            // went out first.
            EXPECT_EQ(booked(), (QStringList{"5220", "-700"}));
        }
        // With Y the typed pens give way to the old year's six. 114 falls by 700 and 950 comes to
        // zero.
        carriesOverAgain(she).reads("100001").presses("Y").reads("1406").presses("Enter");
        EXPECT_EQ(opening().first(), "100001 | 6 | 4200");
        EXPECT_EQ(booked(), (QStringList{"4520", "0"}));
    });
}

TEST(Years, ALateCorrectionGoesOnIntoTheThirdYear) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        worksTheFirstYear(she);
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        sellsPens(she, "1");
        carriesOver(she).reads("1407").presses("Enter");
        changesTo(she, "1405");
        // A posting without any paper, besides the sale below, so both ways of correcting have to
        // arrive in the third year.
        she.books(
            "Insert Into Documents(SanadYear,SubjectCode,Bedehkar,Bestankar) Values(1405,'103002',50,0),(1405,'601',0,50)");
        sellsPens(she, "1");
        // 1406 has to come first, since 1407 gets its opening from it. Both have 10 - 5 - 1 = 4
        // pens.
        for (const char* year : {"1406", "1407"}) {
            changesTo(she, year);
            seesStock(she, "100001 | 4 | 2,800");
        }
        // 103002: 5 × 900 - 500 + 50 from 1405 and 900 from 1406. 503: 1,050 earned in 1405 and
        // 900 - 700 in 1406.
        EXPECT_EQ(balances(she),
                  (QStringList{"103002 4950", "104001 500", "114 2800", "301001 -6700", "302002 -300", "503 -1250"}));
        she.opens("چک‌های در دست").seesRows("FC16 | Price", {"5501 | 500"}).presses("Esc");
        she.opens("چک‌های پرداختنی").seesRows("FC16 | Price", {"7701 | 300"}).presses("Esc");
    });
}

TEST(Years, AVoucherOutOfBalanceStopsTheNewYear) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        worksTheFirstYear(she);
        // A voucher with one side only, kept as a note.
        she.opens("سند حسابداری")
            .enters({"", "یادداشت", "@SubjectCode", "110001", "half", "5000"})
            .presses("Ctrl+S Esc")
            .isInMainWindow();
        const QStringList note = she.books("Select SanadNum From Sanads Where SanadKind=1");
        // Stops here if there is not exactly one such voucher, as note.first() below needs an
        // element.
        ASSERT_EQ(note.size(), 1);
        carriesOver(she).reads("تراز نیستند: " + note.first()).picture("years-unbalanced").presses("Enter");
        // The refusal has to come before a database is left behind.
        she.isInMainWindow().looks([] { EXPECT_FALSE(DmLocal().server().hasCatalog("VOKSimple1406")); });
    });
}

TEST(Years, AFinalOpeningVoucherIsOnlyRewrittenAfterAQuestion) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        const auto opening = [&] {
            return she.books("Select Bedehkar From VOKSimple1406.dbo.Documents Where SubjectCode='103002'");
        };
        worksTheFirstYear(she);
        carriesOver(she).reads("1406").presses("Enter");
        // Marks the vouchers of the new year as final, the opening voucher with them.
        she.books("Update VOKSimple1406.dbo.Sanads Set SanadKind=3");
        sellsPens(she, "1");
        // Enter declines: the opening stays at 3,100 although 1405 has sold one more pen. With Y
        // it becomes 5 × 900 - 500 = 4,000.
        carriesOverAgain(she)
            .reads("قطعی")
            .picture("years-final-opening")
            .presses("Enter")
            .reads("به‌روز نشد")
            .presses("Enter");
        EXPECT_EQ(opening(), QStringList{"3100"});
        carriesOverAgain(she).reads("قطعی").presses("Y").reads("1406").presses("Enter");
        EXPECT_EQ(opening(), QStringList{"4000"});
    });
}

TEST(Years, ChequesOfTheNewYearThatTheOldOneNoLongerHoldsAreNamed) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        worksTheFirstYear(she);
        she.opens("دریافت چک").enters({"103002", "@FC16", "5502", "14060210", "", "", "700"}).presses("Ctrl+S Esc");
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        // The new year works with two cheques from the old one: 5502 that came in and 7701 that
        // went out.
        she.opens("وصول چک").enters({"5502"}).presses("Ctrl+S Esc").isInMainWindow();
        she.opens("پاس شدن چک ما").enters({"7701"}).presses("Ctrl+S Esc").isInMainWindow();
        changesTo(she, "1405");
        // As long as the old year still holds both cheques, the run has nothing to name.
        carriesOverAgain(she).reads("1406 آماده").presses("Enter");
        // Ctrl+End goes to the last paper of its kind, so of the two cheques received it is 5502
        // that is deleted, and 5501 stays.
        for (const char* paper : {"دریافت چک", "صدور چک"})
            she.opens(paper).presses("Ctrl+End Shift+Del").reads("حذف").presses("Y").isIn(paper).presses("Esc");
        carriesOverAgain(she).reads("5502 (700)").picture("years-lost-cheques").reads("7701 (300)").presses("Enter");
        she.reads("1406 آماده").presses("Enter");
    });
}

TEST(Years, ThreeYearsAreCorrectedAndCarriedOverAgainAndAgain) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        const QString first = "VOKSimple", second = "VOKSimple1406", third = "VOKSimple1407";
        // Only saves and leaves the window open, because a final voucher brings a question first.
        // Each caller closes it.
        const auto writes = [&](const QString& state, const QString& amount) {
            she.opens("سند حسابداری")
                .enters({"", state, "@SubjectCode", "110001", "in", amount, "@SubjectCode", "501", "out", "@Bestankar",
                         ""});
            she.presses("Ctrl+S");
        };
        // The sheet of another month begins with the people of the last one.
        const auto pays = [&](const QString& date, const QString& person) {
            she.opens("لیست حقوق ماهانه").enters({date, person, "10000000", ""}).presses("Ctrl+S Esc").isInMainWindow();
        };
        worksTheFirstYear(she);
        she.opens("وام کارکنان").enters({"108", "9000000", "4000000", "2500000", "1"}).presses("Ctrl+S Esc");
        pays("", "108");
        writes("بررسی شده", "5000");
        she.presses("Esc").isInMainWindow();
        carriesOver(she).reads("1406 آماده").presses("Enter");  // early
        // Compares the closing of one year with the opening of the next, so this test needs few
        // figures of its own.
        opensAsTheOldYearClosed(she, first, second);

        changesTo(she, "1406");
        sellsPens(she, "1");
        // The cheque is cashed and bounces twice before it is given back. It must therefore be
        // missing from the cheques in hand of 1407 below.
        she.opens("وصول چک").enters({"5501"}).presses("Ctrl+S Esc").isInMainWindow();
        she.opens("برگشت خوردن چک").enters({"5501"}).presses("Ctrl+S Esc").isInMainWindow();
        she.opens("وصول چک").enters({"5501"}).presses("Ctrl+S Esc").isInMainWindow();
        she.opens("برگشت خوردن چک").enters({"5501"}).presses("Ctrl+S Esc").isInMainWindow();
        she.opens("پس دادن چک").enters({"103002", "@Master.ChequeNo", "5501"}).presses("Ctrl+S Esc").isInMainWindow();
        she.opens("دریافت چک").enters({"103002", "@FC16", "5601", "14060610", "", "", "250"}).presses("Ctrl+S Esc");
        carriesOver(she).reads("1407 آماده").presses("Enter");
        opensAsTheOldYearClosed(she, second, third);

        changesTo(she, "1405");  // late papers
        sellsPens(she, "2");
        pays("14050231", "");
        EXPECT_EQ(she.books("Select Distinct PayMonth From PayrollLine"), (QStringList{"1", "2"}));
        writes("قطعی", "700");
        she.reads("قطعی شود").presses("Y").isIn("سند").presses("Esc").isInMainWindow();
        she.opens("دریافت چک").enters({"103002", "@FC16", "5502", "14060710", "", "", "40"}).presses("Ctrl+S Esc");
        // The second run finds nothing new and has to leave the same opening behind.
        for (int run = 0; run < 2; ++run) {
            carriesOverAgain(she).reads("1406 آماده").presses("Enter");
            opensAsTheOldYearClosed(she, first, second);
        }
        // The corrections went into 1406 only. 1407 still opens as before until 1406 is carried
        // over as well.
        changesTo(she, "1406");
        sellsPens(she, "1");
        for (int run = 0; run < 2; ++run) {
            carriesOverAgain(she).reads("1407 آماده").presses("Enter");
            opensAsTheOldYearClosed(she, second, third);
        }
        changesTo(she, "1407");
        // 10 bought, 4 + 2 sold in 1405 and 1 + 1 in 1406 leave two pens.
        seesStock(she, "100001 | 2 | 1,400");
        she.opens("چک‌های در دست").seesRows("FC16 | Price", {"5601 | 250", "5502 | 40"}).presses("Esc");
    });
}

TEST(Years, ALeaversLoanIsRepaidInTheNextYearToo) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.opens("وام کارکنان").enters({"108", "9000000", "4000000", "2500000", "1"}).presses("Ctrl+S Esc");
        she.opens("ارقام قانونی کارکنان").enters({"3500000", "", "", "31"}).presses("Ctrl+S Esc").isInMainWindow();
        // Carried over before the settlement is written, so the repayment can reach 1406 only by a
        // later run.
        carriesOver(she).reads("1406").presses("Enter");
        she.opens("تسویه حساب کارکنان").enters({"108", "14040101", "", "240000000"}).presses("Ctrl+S Esc");
        // Carries over from the year that is open and then stays in 1406. Before the next
        // correction the test has to go back to 1405.
        const auto isRepaid = [&](const char* amount) {
            carriesOverAgain(she).reads("1406").presses("Enter");
            changesTo(she, "1406");
            EXPECT_EQ(she.books("Select TMondeh From Vam"), QStringList{amount});
        };
        isRepaid("9000000");
        // The figures of the year before, but for the minimum wage.
        she.opens("ارقام قانونی کارکنان")
            .seesRows("MinWage | BonusDays | SeveranceDays", {"0 | 60 | 31"})
            .presses("Esc");
        changesTo(she, "1405");
        she.opens("تسویه حساب کارکنان")
            .presses("Ctrl+End Shift+Del")
            .reads("حذف")
            .presses("Y")
            .isIn("تسویه")
            .presses("Esc");
        // With the settlement deleted the loan is unpaid again, so the run must also take back a
        // figure that it brought over earlier.
        isRepaid("0");
    });
}

TEST(Years, ACopyOfTheNewYearIsNotTheNewYear) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        // The copy has the content of a carried year under another name.
        she.looks([] { copyCompany({"Branch", "Branch", "1406", "B"}); });
        changesTo(she, "1405");
        // Carrying over again is meant for the year's own books. Here the branch would be
        // overwritten, so the call must fail.
        she.looks([] { EXPECT_THROW(openYear({{"Branch", "Shop", "1406"}, "1406/01/01", ""}), sqlserver::Error); });
    });
}

TEST(Years, ARestoreThatBreaksOffLeavesNoDatabase) {
    NetworkOffice office;
    if (!office.standIn()) GTEST_SKIP() << "only the stand-in cuts its line";
    Bookkeeper::works({office.newInstallation()}, [&](Bookkeeper& she) {
        // The line is cut after the statement, so the server may have made the database although
        // the caller gets an error. It has to be gone all the same.
        office.standIn()->cutLineAt("RESTORE DATABASE", ServerPeer::Cut::After);
        she.isInMainWindow().looks([] {
            EXPECT_THROW(copyCompany({"Branch", "Branch", "1405", "B"}), sqlserver::Error);
            EXPECT_FALSE(DmLocal().server().hasCatalog("Branch"));
        });
    });
}

TEST(Years, StepsOfOtherYearScripts) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        const auto newLines = [&] {
            return she.books("Select SanadYear, AvalDoreh From VOKSimple1406.dbo.Documents Order By AvalDoreh");
        };
        // Four lines in three kinds: one of an earlier year, which must not come over, and three
        // of 1405 to tell apart by AvalDoreh.
        she.books("Insert Into Documents(SanadYear,AvalDoreh) Values(1404,'1'),(1405,'2'),(1405,'3'),(1405,'4')");
        she.books("Insert Into Verify(Sharh) Values('a')");
        // The steps are parted by \r. Documents is emptied before it is filled with the lines of
        // the year, Verify is not, so its row is there twice afterwards. The unknown step is
        // passed over.
        runs(she, "NewSal", "EmptyTable=Documents\rCopyTableYear=Documents\rCopyTable=Verify\rUnknown=x");
        she.isIn("سال مالي جديد").presses("Ctrl+Enter").reads("1406").presses("Enter");
        EXPECT_EQ(newLines(), (QStringList{"1406 | 2", "1406 | 3", "1406 | 4"}));
        EXPECT_EQ(she.books("Select Sharh From VOKSimple1406.dbo.Verify"), (QStringList{"a", "a"}));

        she.books("Delete From AnbarCol Insert Into AnbarCol(AnbarColCode,AnbarColName) Values('1','A'),('2','B')");
        // Store '0' is not among the two stores just written, which is why invoice 88 is reported
        // below.
        she.books("Insert Into FactorRow(SanadYear,FactorNum,AType,AnbarColCode) Values(1405,88,9,'0')");
        runs(she, "NewSal", "EmptyTable=Verify\r BazIjad =\rshowobject=CurrencyRates\radcanbar=OpeningBalances", "2-4");
        she.isIn("سال مالي جديد").presses("Ctrl+Enter").isIn("ارز").presses("Esc");
        she.reads("88 فاکتور").presses("Enter");
        // The opening balances come up once for each store, in order.
        for (const char* store : {"A", "B"})
            she.isIn("مانده‌های اول دوره").sees("Variable.AnbarColName", store).presses("Esc");
        she.reads("1406").presses("Enter");
        EXPECT_EQ(newLines(), QStringList{"1406 | 3"});
        EXPECT_EQ(she.books("Select Sharh From VOKSimple1406.dbo.Verify"), QStringList{});
        EXPECT_EQ(she.books("Select AvalDoreh From Documents").size(), 4);
        // The second run has taken the place of the first 1406 and has added no further entry.
        EXPECT_EQ(she.books("Select AppPath From VOK.dbo.MenuProgram").size(), 2);
    });
}

// Keeps the program alive, which a journey needs to its end.
struct CloseWatch : QObject {
    bool closed = false;
    // Lets everything pass but the close event. Returning true keeps that event from the window,
    // and closed records that it came.
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::Close) return false;
        event->ignore();
        return closed = true;
    }
};

TEST(Years, AStartEntryDeletesBooksAndEndsTheProgram) {
    // Declared outside the run, so that it outlives the window on which it is installed.
    CloseWatch watch;
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        she.isInMainWindow().looks([&] { topWindow().installEventFilter(&watch); });
        she.looks([] { copyCompany({"Branch", "Branch", "1405", "B"}); });
        she.books(sql("Update VOK.dbo.Users Set U2=%s", hashPassword("s3cret")));
        she.books(
            "Insert Into VOK.dbo.MenuProgram(ParentCode,Application,AppForm,YearName,ComActive,Sorting) "
            "Values(101,'Remove','DelCompany','0',1,99)");
        leavesFor(she, "Remove");
        // A digit is a part of a name, and chooses no row.
        she.isIn("حذف شرکت").types("2").presses("Enter").isIn("حذف شرکت").presses("Backspace").types("branch");
        she.picture("years-remove").presses("Enter").reads("Branch").presses("Y").isIn("کد مسئول").enters({"s3cret"});
        she.reads("حذف گردید").presses("Enter").isIn("حذف شرکت").presses("Esc");
        she.looks([] { EXPECT_FALSE(DmLocal().server().hasCatalog("Branch")); });
    });
    // The close is asked for once the deleting window has been left, and the filter has held it
    // back.
    EXPECT_TRUE(watch.closed);
}

TEST(Years, TheWizardsOtherPagesByKeys) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        const QString wizard = "راه‌اندازی شرکت";
        // Leaves Acme as the only company, so that the wizard's pages have no other to work on.
        she.books("Delete From VOK.dbo.Company");
        she.looks([] {
            saveCompany({0, "Acme", "ACM"});
            // Queued, as the wizard would otherwise keep looks() from returning and no key could
            // reach it.
            QTimer::singleShot(0, [] { ShowObject("Wizard"); });
        });
        she.isIn(wizard).presses("Enter Ctrl+B").isIn("پشتیبان").presses("Esc").isIn(wizard);

        she.presses("PgUp Down Enter").types("Top").presses("Ctrl+S").isIn("").presses("Enter").isIn(wizard);
        she.picture("years-wizard-levels").looks([] { EXPECT_EQ(codeLevels("1001").first().name, "Top"); });

        she.presses("PgUp Down Down Enter").types("1407").presses("Ctrl+S").reads("ایجاد گردید").presses("Enter");
        she.isIn(wizard).picture("years-wizard-years");
        // Rows with a ParentCode are the years; the company itself has 0.
        const QString years = "Select ComName From VOK.dbo.Company Where ParentCode<>0";
        EXPECT_EQ(she.books(years), QStringList{"سال مالی 1407"});
        she.presses("Tab Tab Down Ctrl+D").isIn("").presses("Y").isIn(wizard).presses("Esc");
        EXPECT_EQ(she.books(years), QStringList{});
    });
}

TEST(Years, PeriodsAreCheckedAndAPayrollMonthIsCopiedOnce) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.books("Insert Into Karkerd(SubjectFreeCode,ActiveYear,ActiveMonth,F1) Values('7',1405,1,'31')");
        // The first round goes through the fields one by one, the second confirms at once. The
        // month has one row after each, so copying again does not double it.
        for (const char* months : {"Enter Enter Enter Down Down Enter Enter", "Ctrl+Enter"}) {
            runs(she, "MoveMonth");
            she.isIn("انتقال اطلاعات پرسنل").presses(months).isInMainWindow();
            EXPECT_EQ(she.books("Select F1 From Karkerd Where ActiveMonth=2"), QStringList{"31"});
        }
        runs(she, "ChangeDoreh");
        // Month 13 is refused and the window stays open for the 3. The 14 typed as the year is
        // taken as 1400.
        she.isIn("تغيير دوره").enters({"14", "13", ""}).reads("ماه وارد شده").enters({"3", ""}).isInMainWindow();
        she.looks([] { EXPECT_EQ(session().ActiveYear, "1400"); });
        EXPECT_EQ(she.books("Select DicValue From VOK.dbo.Dictionary Where DicName='DorehRara'"), QStringList{"3"});
    });
}

TEST(Years, TheWizardRegistersACompanyWithItsFolders) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.looks([] { QTimer::singleShot(0, [] { ShowObject("Wizard"); }); });
        she.isIn("راه‌اندازی شرکت").presses("Down Down Enter").types("Acme").presses("Tab").types("ACM");
        she.presses("Ctrl+S")
            .isIn("")
            .presses("Enter")
            .isIn("راه‌اندازی شرکت")
            .picture("years-wizard")
            .presses("Esc");
        she.looks([] {
            // Companies lie below 0 and their years below the company's own id, so the last one
            // here is the company just registered.
            const int id = registeredBelow(0).last().id;
            addCompanyYear(id, "1403", true);
            EXPECT_TRUE(QDir(dataRoot() + "/Data/ACM/1403").exists());
            // The short name becomes a folder: empty, the parent folder, or with a slash in it, it
            // would lead elsewhere, and ACM is already taken.
            for (const char* name : {"", "..", "a/b", "ACM"})
                EXPECT_THROW(saveCompany({0, "Other", name}), sqlserver::Error) << name;
            // A new short name moves the folder from ACM to Acme, and the path kept for the year
            // has to follow.
            saveCompany({id, "Acme", "Acme"});
            EXPECT_TRUE(QDir(registeredBelow(id).first().shortName).exists());  // the year's folder, where it is now
            deleteCompany(id);
            EXPECT_EQ(QDir(dataRoot() + "/Data").entryList(QDir::AllEntries | QDir::NoDotAndDotDot), QStringList());

            const QList<CodeLevel> levels = codeLevels("1001");  // ten characters
            // The ten characters and six more are refused, ten and five are accepted: a code may
            // have fifteen in all.
            EXPECT_FALSE(saveCodeLevels("1001", levels + QList<CodeLevel>{{"", "Fifth", "6", ""}}));
            EXPECT_TRUE(saveCodeLevels("1001", levels + QList<CodeLevel>{{"", "Fifth", "5", ""}}));
            EXPECT_EQ(codeLevels("1001").last().name, "Fifth");
        });
    });
}

}  // namespace
