// Where the starter databases are missing, runcases says so; it used to wait for an answer that nobody could give.
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(RunCases, FarFromItsDataItEndsWithTheReason) {
    const QTemporaryDir elsewhere;
    const QString copy = elsewhere.filePath("runcases");
    ASSERT_TRUE(QFile::copy(SUITE_BUILD_DIR "/bin/runcases", copy));
    QProcess program;
    program.start(copy, {SUITE_SOURCE_DIR "/tests/cases/library/Values.cases"});
    ASSERT_TRUE(program.waitForFinished(60'000));
    EXPECT_EQ(program.exitCode(), 1);
    EXPECT_TRUE(program.readAllStandardOutput().contains("no starter databases"));
}
