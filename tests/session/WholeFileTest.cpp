#include "session/WholeFile.h"

#include "support/FullDisk.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(WholeFileTest, AFullDiskIsAFailureAndLeavesTheOldFile) {
    const QTemporaryDir folder;
    const auto write = [&](const QByteArray& text) {
        WholeFile file(folder.filePath(QStringLiteral("notes")));
        const bool isWritten = file.open(QIODevice::WriteOnly) && file.write(text) != 0 && file.commit();
        return isWritten ? QString() : file.errorString();
    };
    ASSERT_EQ(write("old"), "");
    for (const int size : {3, 1'000'000}) {  // one that waits in memory until the end, and one that doesn't
        const FullDisk full;
        EXPECT_EQ(write(QByteArray(size, 'x')), qt_error_string(EFBIG));
    }
    QFile file(folder.filePath(QStringLiteral("notes")));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(), "old");
}
