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
    // A text that waits in memory until the end, one that doesn't, and one whose beginning finds room.
    for (const auto& [size, room] : {std::pair(3, 0), {1'000'000, 0}, {1'000'000, 500'000}}) {
        const FullDisk full(room);
        EXPECT_EQ(write(QByteArray(size, 'x')), qt_error_string(EFBIG)) << size << ' ' << room;
    }
    QFile file(folder.filePath(QStringLiteral("notes")));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(), "old");
}
