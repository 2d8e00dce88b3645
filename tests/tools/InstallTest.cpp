// What cmake --install leaves is a whole program: it starts from there, with the starter databases that lie beside it.
#include <QDeadlineTimer>
#include <QFileInfo>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(Install, TheInstalledProgramMakesItsFirstBooks) {
    const QTemporaryDir prefix, data;
    ASSERT_EQ(QProcess::execute("cmake", {"--install", SUITE_BUILD_DIR, "--prefix", prefix.path()}), 0);

    QProcess program;
    program.setWorkingDirectory(data.path());
    program.start(prefix.filePath("bin/business-suite"), {"--data", data.path(), "-platform", "offscreen"});
    const auto hasBooks = [&] { return QFileInfo::exists(data.filePath("databases/VOKSimple_data.mdf")); };
    for (const QDeadlineTimer patience(60'000); !hasBooks() && !patience.hasExpired();)
        ASSERT_FALSE(program.waitForFinished(50)) << program.readAllStandardError().toStdString();
    EXPECT_TRUE(hasBooks());
    EXPECT_FALSE(program.waitForFinished(500)) << "it asks for the shop's name now";
    program.kill();
    program.waitForFinished();
}
