// A timer's backups make room for the next ones, and for nothing else in their folder.
#include "sheets/ZipArchive.h"
#include "support/StarterData.h"

#include <QDir>
#include <QProcess>

#include <gtest/gtest.h>

namespace {

class BackupBooks : public testing::Test {
protected:
    BackupBooks() {
        shop.connect("VOKSimple")->run("Update Dictionary Set DicValue='Mehr' Where DicName='CorporationName'");
        EXPECT_TRUE(QFile::link(shop.folder(), data.filePath("databases")));
        QFile::setPermissions(data.path(), QFile::permissions(data.path()) | QFile::WriteGroup);
    }
    bool makes(const QString& name) const { return QFile(backups.filePath(name)).open(QFile::WriteOnly); }
    // The last thirty of a minute.
    void fill(const QString& minute) const {
        for (int second = 10; second < 40; ++second)
            for (const char* ending : {".Vok", ".users.zip"})
                ASSERT_TRUE(makes(QString("VOKSimple-%1%2-Mehr%3").arg(minute).arg(second).arg(ending)));
    }
    void run() {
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
    for (const QString& other : others) ASSERT_TRUE(makes(other));
    run();
    EXPECT_TRUE(QFile::permissions(data.filePath("drive-c/lastBackup.dat")).testFlag(QFile::WriteGroup)) << "shared";
    for (const char* ending : {"Vok", "users.zip"}) {
        const QStringList kept = backups.entryList({QString("VOKSimple-20*-Mehr.%1").arg(ending)});
        EXPECT_EQ(kept.size(), 30);
        EXPECT_TRUE(kept.value(0).contains("-120011-")) << "the oldest went";
    }
    for (const QString& other : others) EXPECT_TRUE(backups.exists(other)) << other.toStdString();
}

TEST_F(BackupBooks, TodaysStaysAfterAMonthWithAClockThatWasAhead) {
    fill("20990101-1200");
    run();
    const QStringList kept = backups.entryList({"VOKSimple-20*-Mehr.Vok"});
    EXPECT_EQ(kept.size(), 30);
    EXPECT_FALSE(kept.value(0).contains("-2099"));
}

// It is the latest file, which a new computer begins with.
TEST_F(BackupBooks, TheNewestYearAloneHoldsThePicturesThatAllShare) {
    shop.connect("VOK")->run(
        "Backup Database VOKSimple To Disk='a.bak' Restore Database A1406 From Disk='a.bak' "
        "Insert Into MenuProgram(ParentCode,YearName,AppPath) Values (101,'1406','A1406')");
    const QDir pictures(data.filePath("program/Attachments"));
    ASSERT_TRUE(pictures.mkpath("."));
    ASSERT_TRUE(QFile(pictures.filePath("pen.png")).open(QFile::WriteOnly));
    run();
    const auto holdsPictures = [&](const char* books) {
        const QString file = backups.entryInfoList({QString(books) + "-*.Vok"}).value(0).filePath();
        return ZipArchive(file, ZipArchive::Read).entries().contains("Image0957.zip");
    };
    EXPECT_TRUE(holdsPictures("A1406"));
    EXPECT_FALSE(holdsPictures("VOKSimple"));
    EXPECT_TRUE(backups.entryList({"*.Vok"}, QDir::Files, QDir::Time).value(0).startsWith("A1406"));
}

}  // namespace
