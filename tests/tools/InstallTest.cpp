// What cmake --install leaves is whole: the program and its tools run from there, with the starter databases beside them.
#include <QDeadlineTimer>
#include <QFileInfo>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

// Installs the build into an empty folder and starts the programs from there. First makedata
// writes books, signupdate makes a key and sqlrun reads an account from the books. Then
// business-suite starts on a data folder without databases and must make its own.
TEST(Install, TheInstalledProgramMakesItsFirstBooks) {
    const QTemporaryDir prefix, data;
    ASSERT_EQ(QProcess::execute("cmake", {"--install", SUITE_BUILD_DIR, "--prefix", prefix.path()}), 0);

    const QString books = data.filePath("made"), key = data.filePath("maker.key");
    EXPECT_EQ(QProcess::execute(prefix.filePath("bin/makedata"), {"--data", books, "--user", "x", "--password", "x"}),
              0);
    EXPECT_EQ(QProcess::execute(prefix.filePath("bin/signupdate"), {"key", key}), 0);
    QProcess script;
    script.start(prefix.filePath("bin/sqlrun"), {"--data", books, "--catalog", "VOKSimple", "-"});
    script.write("Select SubjectCode From Subject Where SubjectCode='103001'");
    // The dash makes sqlrun read its script from the input, which ends here.
    script.closeWriteChannel();
    EXPECT_TRUE(script.waitForFinished());
    EXPECT_EQ(script.readAllStandardOutput(), "SubjectCode\n103001\n");

    QProcess program;
    program.setWorkingDirectory(data.path());
    // The offscreen platform needs no display.
    program.start(prefix.filePath("bin/business-suite"), {"--data", data.path(), "-platform", "offscreen"});
    const auto hasBooks = [&] { return QFileInfo::exists(data.filePath("databases/VOKSimple_data.mdf")); };
    // Looks every 50 ms for up to a minute. A program that ends meanwhile fails the test at once,
    // with what it wrote.
    for (const QDeadlineTimer patience(60'000); !hasBooks() && !patience.hasExpired();)
        ASSERT_FALSE(program.waitForFinished(50)) << program.readAllStandardError().toStdString();
    EXPECT_TRUE(hasBooks());
    EXPECT_FALSE(program.waitForFinished(500)) << "it asks for the shop's name now";
    program.kill();
    // Waits for its end before the temporary folders are removed.
    program.waitForFinished();
}
