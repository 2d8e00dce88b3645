// A shop goes into its second year, corrects the first one late, and tries a second company. By keys alone, with
// figures that were worked out by hand.
#include "admin/backup/Backup.h"
#include "admin/years/NewYear.h"
#include "catalog/DmLocal.h"
#include "catalog/PasswordHash.h"
#include "driver/Bookkeeper.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/company/wizard/CompanyRegister.h"
#include "support/QtPrinters.h"
#include "support/network/NetworkOffice.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QDir>
#include <QTemporaryDir>
#include <QTimer>

namespace {

// Without the question for a backup that leaving a company asks.
void changesTo(Bookkeeper& she, const QString& database) {
    she.looks([&] {
        QTimer::singleShot(0, [database] { services().definitions->run("Execute", "TradeMenu", database, {}); });
    });
    she.isInMainWindow();
}

void sellsPens(Bookkeeper& she, const QString& count) {
    she.opens("فاکتور فروش").enters({"103002", "", "100001", count, "", ""}).presses("Ctrl+S Esc").isInMainWindow();
}

void worksTheFirstYear(Bookkeeper& she) {
    she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
    she.opens("فاکتور خرید").enters({"301001", "", "100001", "10", "700", ""}).presses("Ctrl+S Esc");
    sellsPens(she, "4");
    she.opens("دریافت چک").enters({"103002", "", "5501", "14060210", "", "", "500"}).presses("Ctrl+S Esc");
    she.opens("صدور چک").enters({"301001", "", "7701", "14060220", "", "", "300"}).presses("Ctrl+S Esc");
}

QStringList balances(Bookkeeper& she) {
    return she.books(
        "Select SubjectCode+' '+Cast(Cast(Sum(Bedehkar-Bestankar) As int) As nvarchar(20)) From Documents "
        "Group By SubjectCode Having Sum(Bedehkar-Bestankar)<>0 Order By SubjectCode");
}

void seesStock(Bookkeeper& she, const QString& row) {
    she.chooses("ارزش موجودی").isIn("").presses("Ctrl+Enter").isIn("ارزش موجودی");
    she.seesRows("MaterialCode | Mojodi | Arzesh", {row}).presses("Esc");
}

void opensTheNextYear(Bookkeeper& she) {
    const QStringList before = she.books("Select * From Documents");
    she.chooses("سال مالی جدید").isIn("سال مالي جديد").picture("years-new-year").presses("Ctrl+Enter");
    she.reads("1406").presses("Enter");
    EXPECT_EQ(she.books("Select * From Documents"), before);
    changesTo(she, "VOKSimple1406");
    seesStock(she, "100001 | 6 | 4,200");
    EXPECT_EQ(balances(she),
              (QStringList{"103002 3100", "104001 500", "114 4200", "301001 -6700", "302002 -300", "503 -800"}));
    she.opens("چک‌های در دست").seesRows("FC16 | Price", {"5501 | 500"}).presses("Esc");
    she.opens("چک‌های پرداختنی").seesRows("FC16 | Price", {"7701 | 300"}).presses("Esc");
    const QStringList opening = balances(she);
    she.opens("موجودی اول دوره").presses("Ctrl+End").seesRows("MaterialCode | FCount | Fi", {"100001 | 6 | 700"});
    she.presses("Ctrl+S Esc").isInMainWindow();
    EXPECT_EQ(balances(she), opening);  // saved again, posted once
    sellsPens(she, "1");
}

void correctsTheOldYear(Bookkeeper& she) {
    changesTo(she, "VOKSimple");
    she.opens("فاکتور فروش")
        .presses("Ctrl+End")
        .enters({"", "", ""})
        .isAt("FCount")
        .enters({"5"})
        .presses("Ctrl+S Esc");
    she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103003','Late','103')");
    she.chooses("سال مالی جدید").isIn("سال مالي جديد").presses("Ctrl+Enter").reads("قبلاً").presses("Y");
    she.reads("1406").presses("Enter");
    changesTo(she, "VOKSimple1406");
    seesStock(she, "100001 | 4 | 2,800");  // five came over, one was sold here
    EXPECT_EQ(balances(she), (QStringList{"103002 4900", "104001 500", "114 3500", "301001 -6700", "302002 -300",
                                          "503 -1000", "601 -900"}));
    EXPECT_EQ(she.books("Select SubjectName From Subject Where SubjectCode='103003'"), QStringList{"Late"});
}

void triesASecondCompany(Bookkeeper& she) {
    she.chooses("شرکت جدید").isIn("شرکت جديد").types("شعبه دو").picture("years-new-company").presses("Ctrl+Enter");
    she.reads("ایجاد گردید").presses("Enter");
    changesTo(she, "VokSimpleA1406");
    sellsPens(she, "2");
    seesStock(she, "100001 | 2 | 1,400");
    she.chooses("پشتیبان‌گیری").isIn("پشتیبان").presses("Enter").isInMainWindow();
    she.looks([] {
        EXPECT_TRUE(backupState().backupFName.contains("VokSimpleA1406")) << backupState().backupFName.toStdString();
    });
    changesTo(she, "VOKSimple1406");
    seesStock(she, "100001 | 4 | 2,800");

    she.looks([] { DmLocal().connection().run(sql("Update Users Set U2=%s", hashPassword("s3cret"))); });
    she.opens("حذف شرکت").picture("years-delete").presses("3").reads("شعبه دو").presses("Y");
    she.isIn("کد مسئول").enters({"' Or ''='"}).isIn("").presses("Enter");
    she.looks([] { EXPECT_TRUE(DmLocal().server().hasCatalog("VokSimpleA1406")); });
    she.isIn("حذف شرکت").presses("3").reads("شعبه دو").presses("Y").isIn("کد مسئول").enters({"s3cret"});
    she.reads("حذف گردید").presses("Enter").isIn("حذف شرکت").presses("Esc");
    she.looks([] { EXPECT_FALSE(DmLocal().server().hasCatalog("VokSimpleA1406")); });
    EXPECT_EQ(she.books("Select AppPath From VOK.dbo.MenuProgram Order By MenuNum"),
              (QStringList{"VOKSimple", "VOKSimple1406"}));
}

void goesThroughTheYears(const QString& folder) {
    Bookkeeper::works({folder}, [](Bookkeeper& she) {
        worksTheFirstYear(she);
        opensTheNextYear(she);
        correctsTheOldYear(she);
        triesASecondCompany(she);
    });
}

TEST(Years, TheSecondYearAndASecondCompany) {
    goesThroughTheYears(QTemporaryDir().path());
}

TEST(Years, TheSameOnAServerInTheNetwork) {
    NetworkOffice office;
    goesThroughTheYears(office.newInstallation());
}

TEST(Years, AYearThatFailsLeavesNothingAndOtherBooksAreNeverWritten) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.isInMainWindow().looks([] {
            EXPECT_THROW(openYear({{"Next", "Shop", "1406"}, "1406/01/01", "EmptyTable=NoSuchTable"}),
                         sqlserver::Error);
            EXPECT_FALSE(DmLocal().server().hasCatalog("Next"));
            for (const char* name : {"VOK", "VOKSimple", "../x"})
                EXPECT_THROW(openYear({{name, "Shop", "1406"}, "1406/01/01", ""}), sqlserver::Error) << name;
        });
        EXPECT_EQ(she.books("Select AppPath From VOK.dbo.MenuProgram"), QStringList{"VOKSimple"});
    });
}

TEST(Years, ASecondRunRevivesNoChequeAndMixesUpNoPeopleOrYears) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        worksTheFirstYear(she);
        she.chooses("سال مالی جدید").isIn("سال مالي جديد").presses("Ctrl+Enter").reads("1406").presses("Enter");
        she.books(
            "Insert Into VOKSimple1406.dbo.Documents(SanadYear,SanadDate,SType,SubjectCode,Bedehkar,F7,F8,F9,F10,F12) "
            "Select 1406,'1406/01/01',3,'102001',500,F7,F8,F9,F10,F12 From ChkDList");
        she.books("Insert Into Subject(SubjectCode,SubjectName) Values('103003','Late')");
        she.books("Insert Into VOKSimple1406.dbo.Subject(SubjectCode,SubjectName) Values('103003','Other')");
        she.chooses("سال مالی جدید").isIn("سال مالي جديد").presses("Ctrl+Enter").reads("قبلاً").presses("Y");
        she.reads("Late / Other").presses("Y").reads("1406").presses("Enter");
        she.looks([] {
            EXPECT_THROW(openYear({{"VOKSimple1406", "Shop", "1407"}, "1407/01/01", ""}), sqlserver::Error);
        });
        changesTo(she, "VOKSimple1406");
        EXPECT_EQ(she.books("Select SubjectCode From ChkDList"), QStringList{"102001"});
    });
}

TEST(Years, PeriodsAreCheckedAndAPayrollMonthIsCopiedOnce) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        const auto runs = [&](const char* name) {
            she.looks([name] { QTimer::singleShot(0, [name] { services().definitions->run(name, {}, {}, {}); }); });
        };
        she.books("Insert Into Karkerd(SubjectFreeCode,ActiveYear,ActiveMonth,F1) Values('7',1405,1,'31')");
        for (const char* months : {"Enter Down Enter Enter Down Down Enter Enter", "Ctrl+Enter"}) {
            runs("MoveMonth");
            she.isIn("انتقال اطلاعات پرسنل").presses(months).isInMainWindow();
            EXPECT_EQ(she.books("Select F1 From Karkerd Where ActiveMonth=2"), QStringList{"31"});
        }
        runs("ChangeDoreh");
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
            const int id = registeredBelow(0).last().id;
            addCompanyYear(id, "1403", true);
            EXPECT_TRUE(QDir(dataRoot() + "/Data/ACM/1403").exists());
            for (const char* name : {"", "..", "a/b", "ACM"})
                EXPECT_THROW(saveCompany({0, "Other", name}), sqlserver::Error) << name;
            deleteCompany(id);
            EXPECT_FALSE(QDir(dataRoot() + "/Data/ACM").exists());

            const QList<CodeLevel> levels = codeLevels("1001");  // ten characters
            EXPECT_FALSE(saveCodeLevels("1001", levels + QList<CodeLevel>{{"", "Fifth", "6", ""}}));
            EXPECT_TRUE(saveCodeLevels("1001", levels + QList<CodeLevel>{{"", "Fifth", "5", ""}}));
            EXPECT_EQ(codeLevels("1001").last().name, "Fifth");
        });
    });
}

}  // namespace
