#include "session/WholeFile.h"

#include <QScopeGuard>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <sys/resource.h>
#include <csignal>

TEST(WholeFileTest, AFullDiskIsAFailureAndLeavesTheOldFile) {
    const QTemporaryDir folder;
    const auto write = [&](const char* text) {
        WholeFile file(folder.filePath(QStringLiteral("notes")));
        return file.open(QIODevice::WriteOnly) && file.write(text) > 0 && file.commit();
    };
    ASSERT_TRUE(write("old"));
    {
        rlimit before;
        getrlimit(RLIMIT_FSIZE, &before);
        const auto signalBefore = std::signal(SIGXFSZ, SIG_IGN);
        const auto makeRoom = qScopeGuard([&] {
            setrlimit(RLIMIT_FSIZE, &before);
            std::signal(SIGXFSZ, signalBefore);
        });
        const rlimit nothing{0, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &nothing);
        EXPECT_FALSE(write("new"));
    }
    QFile file(folder.filePath(QStringLiteral("notes")));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(), "old");
}
