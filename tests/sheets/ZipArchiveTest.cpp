#include "sheets/ZipArchive.h"

#include <QDir>
#include <QScopeGuard>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <unistd.h>

// Another account of the computer has made one of them. The archive is written all the same.
TEST(ZipArchiveTest, NamesFilesThatThisAccountMayNotRead) {
    const uid_t user = getuid(), nobody = 65534;
    ASSERT_TRUE(user != 0 || setresuid(nobody, nobody, 0) == 0);  // the administrator may read all
    const auto back = qScopeGuard([&] { EXPECT_EQ(setresuid(user, user, user), 0); });
    const QTemporaryDir place("/tmp/scans");  // the administrator's TMPDIR may be closed to others
    const QDir folder(place.filePath("scans"));
    ASSERT_TRUE(folder.mkpath("."));
    for (const char* name : {"mine.pdf", "theirs.pdf"}) {
        QFile file(folder.filePath(name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write("x") == 1);
    }
    ASSERT_TRUE(folder.mkpath("their folder"));
    const QString theirs = folder.filePath("theirs.pdf"), closed = folder.filePath("their folder"),
                  archive = place.filePath("scans.zip");
    ASSERT_TRUE(QFile::setPermissions(theirs, {}) && QFile::setPermissions(closed, {}));
    ZipArchive packed(archive, ZipArchive::Write);
    QStringList unreadable = packed.addFolder(folder.path());
    unreadable.sort();
    EXPECT_EQ(unreadable, QStringList({closed, theirs}));
    packed.finish();
    EXPECT_EQ(ZipArchive(archive, ZipArchive::Read).entries(), QStringList{"mine.pdf"});
}
