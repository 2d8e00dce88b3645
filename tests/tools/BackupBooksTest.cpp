// A timer's backups make room for the next ones, and for nothing else in their folder.
#include "support/StarterData.h"

#include <QDir>
#include <QProcess>

#include <gtest/gtest.h>

TEST(BackupBooks, TheLastThirtyOfAShopStay) {
    StarterData shop;
    shop.connect("VOKSimple")->run("Update Dictionary Set DicValue='Mehr' Where DicName='CorporationName'");
    shop.close();
    const QTemporaryDir data, place;
    ASSERT_TRUE(QFile::link(shop.folder(), data.filePath("databases")));
    QFile::setPermissions(data.path(), QFile::permissions(data.path()) | QFile::WriteGroup);
    const QDir backups(place.path());
    const auto makes = [&](const QString& name) { return QFile(backups.filePath(name)).open(QFile::WriteOnly); };
    for (int second = 10; second < 40; ++second)
        for (const char* ending : {".Vok", ".users.zip"})
            ASSERT_TRUE(makes(QString("VOKSimple-20250101-1200%1-Mehr%2").arg(second).arg(ending)));
    // Of Ctrl+B, of another year, of a shop that keeps its backups here, too.
    const QStringList others{"VOKSimple-14030101-120000-Mehr.Vok", "VOKSimple1403-20240101-120000-Mehr.Vok",
                             "VOKSimple-20240101-120000-Sepehr.Vok"};
    for (const QString& other : others) ASSERT_TRUE(makes(other));

    ASSERT_EQ(QProcess::execute(SUITE_BUILD_DIR "/bin/backupbooks", {data.path(), place.path()}), 0);
    EXPECT_TRUE(QFile::permissions(data.filePath("drive-c/lastBackup.dat")).testFlag(QFile::WriteGroup)) << "shared";
    for (const char* ending : {"Vok", "users.zip"}) {
        const QStringList kept = backups.entryList({QString("VOKSimple-20*-Mehr.%1").arg(ending)});
        EXPECT_EQ(kept.size(), 30);
        EXPECT_TRUE(kept.value(0).contains("-120011-")) << "the oldest went";
    }
    for (const QString& other : others) EXPECT_TRUE(backups.exists(other)) << other.toStdString();
}
