// A timer's backups make room for the next ones, and for nothing else in their folder.
#include "sheets/ZipArchive.h"
#include "support/StarterData.h"

#include <QDir>
#include <QProcess>

#include <gtest/gtest.h>

namespace {

// Runs the built backupbooks program on a shop's databases and then looks at what lies in the
// folder for backups. The fixture makes a shop, links its databases into a data folder, and has a
// second folder for the backups. A test first puts older files there with fill or by hand, then
// calls run, which closes the shop and starts the program with both folders. The last test does
// without run: a shell script plays four nights on a small disk.
constexpr char nextYear[] =
    "Backup Database VOKSimple To Disk='a.bak' Restore Database VOKSimple1406 From Disk='a.bak' "
    "Insert Into MenuProgram(ParentCode,YearName,AppPath) Values (101,'1406','VOKSimple1406')";

class BackupBooks : public testing::Test {
protected:
    BackupBooks() {
        // This name ends up in the names of the backups: fill writes "-Mehr" into its files, and
        // the tests look for new ones by it.
        shop.connect("VOKSimple")->run("Update Dictionary Set DicValue='Mehr' Where DicName='CorporationName'");
        // The program gets the data folder, not the shop's own, so the databases must be found
        // under "databases" there.
        EXPECT_TRUE(QFile::link(shop.folder(), data.filePath("databases")));
        // The first test expects that lastBackup.dat, made below this folder, can be written by
        // the group, too.
        QFile::setPermissions(data.path(), QFile::permissions(data.path()) | QFile::WriteGroup);
    }
    bool makes(const QString& name) const { return QFile(backups.filePath(name)).open(QFile::WriteOnly); }
    // The last thirty of a minute.
    void fill(const QString& minute) const {
        // Seconds 10 to 39 have two digits without padding, so the names sort by time: thirty
        // pairs, from 120010 to 120039 for the minute 1200.
        for (int second = 10; second < 40; ++second)
            for (const char* ending : {".Vok", ".users.zip"})
                ASSERT_TRUE(makes(QString("VOKSimple-%1%2-Mehr%3").arg(minute).arg(second).arg(ending)));
    }
    void run() {
        // The databases are let go before another process opens them.
        shop.close();
        ASSERT_EQ(QProcess::execute(SUITE_BUILD_DIR "/bin/backupbooks", {data.path(), place.path()}), 0);
    }

    StarterData shop;
    const QTemporaryDir data, place;
    const QDir backups{place.path()};
};

TEST_F(BackupBooks, TheLastThirtyOfAShopStay) {
    fill("20250101-1200");
    // Of Ctrl+B, of another year, of a shop that keeps its backups here, too.
    const QStringList others{"VOKSimple-14030101-120000-Mehr.Vok", "VOKSimple1403-20240101-120000-Mehr.Vok",
                             "VOKSimple-20240101-120000-Sepehr.Vok"};
    // The two of 2024 are older than those of fill, so a rule that went by age alone would remove
    // them first.
    for (const QString& other : others) ASSERT_TRUE(makes(other));
    run();
    EXPECT_TRUE(QFile::permissions(data.filePath("drive-c/lastBackup.dat")).testFlag(QFile::WriteGroup)) << "shared";
    for (const char* ending : {"Vok", "users.zip"}) {
        // The list is sorted by name, so its first entry is the oldest. Thirty and the new one
        // make 31: 120010 goes and 120011 leads.
        const QStringList kept = backups.entryList({QString("VOKSimple-20*-Mehr.%1").arg(ending)});
        EXPECT_EQ(kept.size(), 30);
        EXPECT_TRUE(kept.value(0).contains("-120011-")) << "the oldest went";
    }
    for (const QString& other : others) EXPECT_TRUE(backups.exists(other)) << other.toStdString();
}

TEST_F(BackupBooks, TodaysStaysAfterAMonthWithAClockThatWasAhead) {
    fill("20990101-1200");
    ASSERT_TRUE(QFile::remove(backups.filePath("VOKSimple-20990101-120039-Mehr.users.zip")));  // the books are there
    run();
    const QStringList kept = backups.entryList({"VOKSimple-20*-Mehr.Vok"});
    EXPECT_EQ(kept.size(), 30);
    // By name, today's backup sorts before those of 2099 and would be the first to go. That it
    // leads the list shows that one of the others went instead.
    EXPECT_FALSE(kept.value(0).contains("-2099"));
}

// Scans lie there once, whatever happens to them afterwards. The newest year's file is the latest: a new computer
// begins with it.
TEST_F(BackupBooks, ScansLieOnceBesideTheBooksAndStay) {
    // Copies the shop's database into a second year and enters it in the menu of programs, so that
    // a run has two years to back up.
    shop.connect("VOK")->run(nextYear);
    const QDir scans(data.filePath("program/Attachments")), beside(backups.filePath("Attachments"));
    ASSERT_TRUE(scans.mkpath("."));
    const auto write = [&](const char* name, const char* content) {
        QFile file(scans.filePath(name));
        ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write(content) > 0);
    };
    write("bill.png", "bill");
    write("logo.png", "former");
    run();
    ASSERT_TRUE(QFile::remove(scans.filePath("bill.png")));
    write("logo.png", "new");
    run();
    // Largest first: "former" has 6 bytes, "bill" 4 and "new" 3. The bill is still here although
    // it was removed from the scans before the second run.
    const QFileInfoList kept = beside.entryInfoList(QDir::Files, QDir::Size);
    ASSERT_EQ(kept.size(), 3) << "the bill and both logos";
    EXPECT_EQ(kept[2].fileName(), "logo.png") << "the shortest content is the new one";
    // Sorted by time, the newest first, so the first entry is the file that was written last.
    const QStringList made = backups.entryList({"*.Vok"}, QDir::Files, QDir::Time);
    EXPECT_TRUE(made.value(0).startsWith("VOKSimple1406"));
    for (const QString& file : made) {
        const ZipArchive backup(backups.filePath(file), ZipArchive::Read);
        EXPECT_EQ(backup.entries().size(), 2);
        EXPECT_EQ(backup.read("Attachments.txt"), "Attachments\n");
    }
}

// Each night has the books, also those of a year that begins, and of a shop that gets another name, on a full stick.
// Scans leave room for thirty nights of them.
TEST_F(BackupBooks, AStickThatIsTooSmallHasTheLatestBooks) {
    const QString stick = place.filePath("stick");
    ASSERT_TRUE(QDir().mkpath(stick) && QDir().mkpath(data.filePath("program/Attachments")));
    QFile scan(data.filePath("program/Attachments/scan.png"));
    ASSERT_TRUE(scan.open(QFile::WriteOnly) && scan.resize(500'000));
    shop.close();
    QProcess nights;
    nights.setProcessChannelMode(QProcess::MergedChannels);
    // The disk is mounted in a namespace of its own and goes with the shell. In the script $0 is
    // backupbooks, $1 the data, $2 the stick, $3 sqlrun and $4 the statements, which run after the
    // third night, so the fourth meets a new year and a new name. Each exit code but 1 belongs to
    // one step. The second of sleep gives the next night another file name.
    nights.start(
        "unshare",
        {"--user", "--map-root-user", "--mount", "bash", "-c",
         "mount -t tmpfs -o size=2700k stick \"$2\" || exit 77\n"
         "for night in 1 2 3 4; do\n"
         "    before=$(ls \"$2\" | tail -n 1)\n"
         "    \"$0\" \"$1\" \"$2\" || exit 1\n"
         "    [ \"$(ls \"$2\" | tail -n 1)\" != \"$before\" ] || exit 2\n"
         "    sleep 1\n"
         "    [ $night != 3 ] || \"$3\" --data \"$1/databases\" --catalog VOK - <<<\"$4\" || exit 3\n"
         "done\n"
         "ls \"$2\" | grep -q '^VOKSimple1406-.*Vok' || exit 4\n"
         "ls \"$2\" | grep -q -- '-Sepehr.Vok' || exit 5\n"
         "[ ! -e \"$2/Attachments/scan.png\" ]",
         SUITE_BUILD_DIR "/bin/backupbooks", data.path(), stick, SUITE_BUILD_DIR "/bin/sqlrun",
         QString(nextYear) + " Update VOKSimple.dbo.Dictionary Set DicValue='Sepehr' Where DicName='CorporationName'"});
    ASSERT_TRUE(nights.waitForFinished(-1));
    if (nights.exitCode() == 77 || nights.error() == QProcess::FailedToStart)
        GTEST_SKIP() << "no small disk can be made";
    EXPECT_EQ(nights.exitCode(), 0) << nights.readAll().data();
    QFile told(data.filePath("drive-c/lastBackup.dat"));
    ASSERT_TRUE(told.open(QFile::ReadOnly));
    EXPECT_TRUE(told.readAll().endsWith("\n1\n")) << "whoever opens the books reads that a scan is missing";
}

}  // namespace
