/*
 * Starts runcases away from its starter databases to see how it ends, and compares the text of the
 * hostile walk with the profiles in profileNames, without running that walk.
 */
#include "actions/Profile.h"

#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

// Where the starter databases are missing, it says so; it used to wait for an answer that nobody could give.
TEST(RunCases, FarFromItsDataItEndsWithTheReason) {
    const QTemporaryDir elsewhere;
    // The copy stands alone in an empty folder, while the case file is named by its full path and
    // can still be found.
    const QString copy = elsewhere.filePath("runcases");
    ASSERT_TRUE(QFile::copy(SUITE_BUILD_DIR "/bin/runcases", copy));
    QProcess program;
    program.start(copy, {SUITE_SOURCE_DIR "/tests/cases/library/Values.cases"});
    ASSERT_TRUE(program.waitForFinished(-1));
    EXPECT_EQ(program.exitCode(), 1);
    EXPECT_TRUE(program.readAllStandardOutput().contains("no starter databases"));
}

// A profile counts as visited when its name is a word of a line beginning with "window " or "walk
// ".
TEST(HostileWalk, ComesToEveryProfile) {
    QFile file(SUITE_SOURCE_DIR "/tests/hostile/Walk.cases");
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    QStringList words;
    for (const QString& line : QString::fromUtf8(file.readAll()).split(u'\n'))
        if (line.startsWith(u"window ") || line.startsWith(u"walk ")) words << line.split(u' ');
    for (const ProfileName& row : profileNames()) EXPECT_TRUE(words.contains(row.name)) << row.name;
}
