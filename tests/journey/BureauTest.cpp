// A bureau keeps the books of several firms in one program: what belongs to one is never another's.
#include "admin/backup/Backup.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/ListedName.h"
#include "catalog/users/PasswordHash.h"
#include "dialogs/pictures/Attachments.h"
#include "driver/Bookkeeper.h"
#include "driver/Years.h"
#include "session/Session.h"
#include "sheets/ZipArchive.h"
#include "shell/company/Companies.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QDir>
#include <QScopedValueRollback>
#include <QTemporaryDir>
#include <QThread>

namespace {

// From Reza, and on to Mehr.
void passesAChequeOn(Bookkeeper& she, const QString& number, const QString& amount) {
    she.opens("دریافت چک").enters({"103002", "@FC16", number, "14060210", "", "", amount}).presses("Ctrl+S Esc");
    // The cheque has to be received before it can be passed on by its number. Afterwards Reza
    // stands at minus the amount and Mehr at plus the amount.
    she.opens("خرج چک").enters({"301001", "@Master.ChequeNo", number, ""}).presses("Ctrl+S Esc").isInMainWindow();
}

// Client and bureau both get these two under the same codes. Sums that leaked from one company
// into the other would therefore show in balances().
void meetsRezaAndMehr(Bookkeeper& she) {
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
}

// Paths of two backups: the first was made before 1406 was opened, the second in 1406 after a
// further payment.
struct ClientsBackups {
    QString firstYear, secondYear;
};

// His program has given its databases the names that every other one gives, too.
ClientsBackups worksAtTheClients(const QDir& place) {
    // The folder "backups" must exist already; both tests make it before they call this.
    ClientsBackups backups;
    Bookkeeper::works({place.filePath("client")}, [&](Bookkeeper& she) {
        // The name by which the bureau finds these books after restoring them, in place of the one
        // under which it created the company.
        she.books("Update Dictionary Set DicValue='درمانگاه' Where DicName='CorporationName'");
        meetsRezaAndMehr(she);
        passesAChequeOn(she, "5501", "500");
        // Holds the cheque of 500 only. It has to be made before the year is carried over, so that
        // the bureau must open 1406 itself.
        backups.firstYear = backsUp(she, place.filePath("backups"));
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        // Only the second backup knows these 70: Reza stands at -570 there, 500 for the cheque and
        // 70 in cash.
        she.opens("دریافت نقد").enters({"103002", "@Price", "70"}).presses("Ctrl+S Esc").isInMainWindow();
        backups.secondYear = backsUp(she, place.filePath("backups"));
    });
    return backups;
}

// Into a company of its own, which then has the name that the backup knows.
void takesIn(Bookkeeper& she, const QString& backup) {
    she.chooses("شرکت جدید").isIn("شرکت جديد").types("مشتری").presses("Ctrl+Enter");
    she.reads("ایجاد گردید").presses("Enter");
    // The backup goes into the books that are open, so the change to the new company comes before
    // restores(). The year in the name is that of the books from which the company was made, so
    // callers must be in a 1405.
    changesTo(she, "مشتری 1405");
    restores(she, backup);
}

// Debit less credit in whole numbers, one text for each subject, such as "103002 -570". A subject
// without documents has no line, and the order by code makes the lists comparable.
QStringList balances(Bookkeeper& she) {
    return she.books(
        "Select SubjectCode+' '+Cast(Cast(Sum(Bedehkar-Bestankar) As int) As nvarchar(20)) From Documents "
        "Where SubjectCode In ('103002','301001') Group By SubjectCode Order By SubjectCode");
}

TEST(Bureau, TwoYearsThatAClientBringsAreHisOwn) {
    const QTemporaryDir folder;
    const QDir place(folder.path());
    ASSERT_TRUE(place.mkpath("backups"));
    const ClientsBackups backups = worksAtTheClients(place);
    Bookkeeper::works({place.filePath("bureau")}, [&](Bookkeeper& she) {
        meetsRezaAndMehr(she);
        // Another number and a much larger amount than the client's cheque, so that a mix-up can't
        // go unnoticed.
        passesAChequeOn(she, "6601", "9000");
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        // Taken before the client's books arrive, and compared at the very end.
        const QStringList ours = balances(she);
        she.chooses("شرکت جدید").isIn("شرکت جديد").types("مشتری").presses("Ctrl+Enter");
        she.reads("ایجاد گردید").presses("Enter");
        changesTo(she, "مشتری 1406");
        // The first year goes into a company that was made as 1406. From then on the books bear
        // the client's name and the year of the backup.
        restores(she, backups.firstYear);
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "درمانگاه 1406");
        // Replaces the 1406 that was just opened from the first year with the one in which the
        // client had worked.
        restores(she, backups.secondYear);
        EXPECT_EQ(balances(she), (QStringList{"103002 -570", "301001 500"}));

        changesTo(she, "درمانگاه 1405");
        she.opens("دریافت نقد").enters({"103002", "@Price", "30"}).presses("Ctrl+S Esc").isInMainWindow();
        // A late paper of 30 makes Reza's 1405 end at -530. Carried over again, that replaces the
        // opening balance, and with the 70 of 1406 he stands at -600.
        carriesOverAgain(she).reads("1406").presses("Enter");
        changesTo(she, "درمانگاه 1406");
        EXPECT_EQ(balances(she), (QStringList{"103002 -600", "301001 500"}));
        // Two firms with two years each: the name under which the client's company was created is
        // gone, and no year is listed twice.
        EXPECT_EQ(she.books("Select Company,YearName From VOK.dbo.MenuProgram Order By Company,YearName"),
                  (QStringList{"درمانگاه | 1405", "درمانگاه | 1406", "فروشگاه | 1405", "فروشگاه | 1406"}));
        // The bureau's cheque must be unknown in the client's books, while his own is found with
        // its 500. The form is left without saving, so the balances stay as they are.
        she.opens("برگشت خوردن چک").enters({"6601"}).reads("«6601» پیدا نشد").presses("Enter");
        she.isIn("برگشت خوردن چک").enters({"5501"}).seesRows("FC16 | Price", {"5501 | 500"}).presses("Esc");
        she.reads("ذخیره نشده").presses("Y").isInMainWindow();

        changesTo(she, "فروشگاه 1406");
        EXPECT_EQ(balances(she), ours);
    });
}

TEST(Bureau, YearsThatAClientBringsOneByOneKnowEachOtherOnceTheFirstWasCarriedOver) {
    const QTemporaryDir folder;
    const QDir place(folder.path());
    ASSERT_TRUE(place.mkpath("backups"));
    const ClientsBackups backups = worksAtTheClients(place);
    Bookkeeper::works({place.filePath("bureau")}, [&](Bookkeeper& she) {
        // The later year arrives first, so at this point nothing links it to an earlier one.
        takesIn(she.isInMainWindow(), backups.secondYear);
        // Back to the shop's 1405, so that the next company is made as a 1405 too, which takesIn()
        // expects.
        changesTo(she, "فروشگاه 1405");
        takesIn(she, backups.firstYear);
        const auto receives = [&](const char* amount) {
            she.opens("دریافت نقد").enters({"103002", "@Price", amount}).presses("Ctrl+S Esc").isInMainWindow();
        };
        receives("30");
        // A 1406 of the same firm exists already, though this 1405 never opened it. The program
        // names it and asks before it carries over into it.
        carriesOver(she).reads("درمانگاه»، سال مالی 1406").presses("Enter").reads("قبلاً").presses("Y");
        she.reads("1406").presses("Enter");
        changesTo(she, "درمانگاه 1406");
        // 500 for the cheque and 30 now make -530 in 1405, and the 70 of 1406 bring it to -600.
        EXPECT_EQ(balances(she), (QStringList{"103002 -600", "301001 500"}));
        changesTo(she, "درمانگاه 1405");
        receives("5");
        // After the first time the two years belong together, so no question comes. The further 5
        // make -605.
        carriesOverAgain(she).reads("1406").presses("Enter");
        changesTo(she, "درمانگاه 1406");
        EXPECT_EQ(balances(she), (QStringList{"103002 -605", "301001 500"}));
    });
}

TEST(Bureau, TenYearsAreOpenedOneFromTheOther) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // Each round leaves the new year open, so the next one is carried over from it and not
        // from 1405.
        for (int year = 1406; year <= 1415; ++year) {
            carriesOver(she).reads(QString::number(year)).presses("Enter");
            changesTo(she, QString::number(year));
        }
    });
}

// Who enters late papers is told of the new day, and left alone.
TEST(Bureau, ThisYearsPapersHaveTodaysDateAfterNightsInLastYearsBooks) {
    // Static, so that the clock's lambda reaches it without a capture and the steps below can move
    // the day while the program runs.
    static QDate day;
    day = ShamsiTextToDate(u"1405/12/29");
    // Set before the program starts, and put back at the end of the test, however it ends.
    const QScopedValueRollback clock(dayOnWall, std::function<QDate()>([] { return day; }));
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // Moves the clock, presses a key as someone does who comes back in the morning, and waits
        // until the session has taken the new day over. Only then is the notice looked for.
        const auto sleepsUntil = [&](const char* date) {
            she.looks([=] { day = ShamsiTextToDate(QString(date)); });
            she.presses("Home");
            for (bool isTold = false; !isTold; QThread::msleep(20))
                she.looks([&] { isTold = session().TodayPersianDate == date; });
            she.notices(date);
        };
        // WorkingDate is what this test follows, and it may differ from TodayPersianDate, which
        // goes with the clock.
        const auto papersHave = [&](const char* date) { she.looks([=] { EXPECT_EQ(session().WorkingDate, date); }); };
        carriesOver(she).reads("1406").presses("Enter").isInMainWindow().looks([] { workOn("1405/12/29"); });
        sleepsUntil("1406/01/05");
        papersHave("1405/12/29");
        sleepsUntil("1406/01/06");
        papersHave("1405/12/29");
        // Last year's books kept 1405/12/29 for two nights; the new year's books open with today,
        // not with that date.
        changesTo(she, "1406");
        papersHave("1406/01/06");

        she.looks([] { workOn("1406/01/02"); });  // chosen for papers of that day
        leavesFor(she, "1405");
        she.notices("1406/01/02");
        sleepsUntil("1406/01/07");
        changesTo(she, "1406");
        // The date that was chosen in 1406 is still there on return, though another day has begun
        // meanwhile.
        papersHave("1406/01/02");
    });
}

// The backup is an archive with a second one inside that holds the attachments. Sorting makes the
// names comparable with the lists in the tests.
QStringList scansIn(const QString& backup) {
    const QTemporaryDir place;
    const QString scans = place.filePath("scans.zip");
    ZipArchive(backup, ZipArchive::Read).extract(AttachmentsEntry, scans);
    QStringList names = ZipArchive(scans, ZipArchive::Read).entries();
    names.sort();
    return names;
}

// The books name them where they lay on a computer that was lost since.
void showsOnAPen(Bookkeeper& she, const QStringList& scans) {
    she.looks([&] {
        const QDir folder(attachmentFolder());
        ASSERT_TRUE(folder.mkpath("."));
        QStringList files;
        for (const QString& scan : scans) {
            // The folder in the path doesn't exist here, so only the file name can lead to the
            // scan.
            files << "/lost/Attachments/" + scan;
            // Opening for writing creates an empty file, which is enough, since scansIn() looks at
            // names only.
            ASSERT_TRUE(QFile(folder.filePath(scan)).open(QIODevice::WriteOnly));
        }
        // After a year was carried over the item may be there already. Deleting it first lets the
        // same item name other scans in each of the books.
        DmHesab().connection().run("Delete From Material Where MaterialCode='100001'");
        DmHesab().connection().run(
            sql("Insert Into Material(MaterialCode,ParentCode,Image) Values('100001','10',%s)", files.join(u'^')));
    });
}

// Needs the password stored in Users beforehand, as both tests below do. The question must name
// the books that were typed before it is answered with Y.
void deletes(Bookkeeper& she, const QString& books) {
    she.opens("حذف شرکت").types(books).presses("Enter").reads(books).presses("Y").isIn("کد مسئول").enters({"s3cret"});
    she.reads("حذف گردید").presses("Enter").isIn("حذف شرکت").presses("Esc").isInMainWindow();
}

TEST(Bureau, ACompanyThatWasOnlyTriedOutTakesNoFileFromTheBackup) {
    const QTemporaryDir place;
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        she.looks([] {
            DmLocal().connection().run(sql("Update Users Set U2=%s", hashPassword("s3cret")));
            ASSERT_TRUE(QDir().mkpath(attachmentFolder()));
            // No item names this file, yet it lies in the shop's folder and has to stay in the
            // backup like the scan that one does name.
            ASSERT_TRUE(QFile(QDir(attachmentFolder()).filePath("contract.pdf")).open(QIODevice::WriteOnly));
        });
        showsOnAPen(she, {"ours.png"});
        she.chooses("شرکت جدید").isIn("شرکت جديد").types("مشتری").presses("Ctrl+Enter");
        she.reads("ایجاد گردید").presses("Enter");
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        // Now the open year names no scan, and the shop's name differs from that of its folder's
        // other books: neither may cost a file when the trial company is deleted.
        she.books("Update Material Set Image='' Update Dictionary Set DicValue='Mehr' Where DicName='CorporationName'");
        deletes(she, "مشتری");
        const QStringList all{"contract.pdf", "ours.png"};
        EXPECT_EQ(scansIn(backsUp(she, place.path())), all);

        // Nor does an older year that is deleted before the shop gets another name.
        deletes(she, "1405");
        she.looks([] {
            // The new name was written by SQL, past the program, so the options are read again
            // before followShopName() gets the former name.
            DmLocal().RefreshOption();
            followShopName("فروشگاه");
        });
        EXPECT_EQ(scansIn(backsUp(she, place.path())), all);
    });
}

TEST(Bureau, ScansOfAClientWhoLeavesStayForHisReturnButOutOfOtherBackups) {
    const QTemporaryDir place;
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        she.looks([] { DmLocal().connection().run(sql("Update Users Set U2=%s", hashPassword("s3cret"))); });
        she.chooses("شرکت جدید").isIn("شرکت جديد").types("مشتری").presses("Ctrl+Enter");
        she.reads("ایجاد گردید").presses("Enter");
        showsOnAPen(she, {"both.png", "ours.png"});
        changesTo(she, "مشتری 1405");
        // both.png is named in the books of both firms, so deleting the client must not take it
        // from the shop.
        showsOnAPen(she, {"both.png", "his.png", "his-1405.png"});
        // Made while 1405 still exists, so it has all three of his scans; the last step restores
        // from it.
        const QString hisBooks = backsUp(she, place.path());
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "مشتری 1406");
        showsOnAPen(she, {"both.png", "his.png"});
        deletes(she, "مشتری - 1405");
        // his-1405.png was named only in the deleted year, so it is absent here, although the
        // client's other year goes on.
        EXPECT_EQ(scansIn(backsUp(she, place.path())), (QStringList{"both.png", "his.png"}));

        changesTo(she, "فروشگاه 1405");
        const QStringList ours{"both.png", "ours.png"};
        EXPECT_EQ(scansIn(backsUp(she, place.path())), ours);
        deletes(she, "مشتری - 1406");
        EXPECT_EQ(scansIn(backsUp(she, place.path())), ours);
        takesIn(she, hisBooks);  // and is told of no missing scan
        // All three are back, also the one of the year that was deleted first. "his-1405.png"
        // sorts before "his.png" because the hyphen comes before the dot.
        EXPECT_EQ(scansIn(backsUp(she, place.path())), (QStringList{"both.png", "his-1405.png", "his.png"}));
    });
}

}  // namespace
