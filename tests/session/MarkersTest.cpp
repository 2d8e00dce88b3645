/*
 * Checks the marker files, stored paths and settings that live under one data folder, and the
 * rights that the folder and its files get. The fixture makes a temporary folder the data root
 * before a test body runs, so the functions under test find it without being given a path. That
 * root is shared state: a test that calls setDataRoot again moves it for what follows.
 */
#include "session/Markers.h"

#include "session/SettingsFile.h"
#include "sqlserver/Error.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <sys/stat.h>

class MarkersTest : public testing::Test {
protected:
    // Members are built before this body runs, so folder exists here although it is declared
    // further down.
    MarkersTest() { setDataRoot(folder.path()); }
    void write(const QString& name) {
        QDir().mkpath(QFileInfo(folder.filePath(name)).path());
        QFile file(folder.filePath(name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write("first\r\nsecond\r\n");
    }
    QTemporaryDir folder;
};

TEST_F(MarkersTest, AreFoundInAnyLetterCase) {
    EXPECT_FALSE(isSet(Marker::LocalServer));
    write(QStringLiteral("drive-c/LOCAL.INI"));
    EXPECT_TRUE(isSet(Marker::LocalServer));
    EXPECT_EQ(markerLines(Marker::LocalServer), QStringList({QStringLiteral("first"), QStringLiteral("second")}));
    clearMarker(Marker::LocalServer);
    EXPECT_FALSE(isSet(Marker::LocalServer));
}

TEST_F(MarkersTest, StoredPathsNeverLeaveTheDataFolder) {
    const QString root = folder.path();
    // Stored paths are in Windows style; ones that climb with .. or begin at a drive or the root
    // still have to end below the data folder.
    for (const char* stored : {"..\\..\\etc\\passwd", "C:\\..\\..\\x", "/etc/passwd", "CashFiles\\..\\..\\..\\y"}) {
        EXPECT_TRUE(mappedPath(QString::fromLatin1(stored)).startsWith(root + QLatin1Char('/'))) << stored;
    }
    EXPECT_EQ(mappedPath(mappedPath(QStringLiteral("Bin\\a.bmp"))), mappedPath(QStringLiteral("Bin\\a.bmp")));
}

TEST_F(MarkersTest, OnlyTheOwnerReadsTheSettings) {
    EXPECT_EQ(setting(Setting::UnattendedUser), QString());
    setSetting(Setting::UnattendedUser, QStringLiteral("کاربر"));
    EXPECT_EQ(setting(Setting::UnattendedUser), QStringLiteral("کاربر"));
    const QFile::Permissions others = QFile::ReadGroup | QFile::ReadOther | QFile::WriteGroup | QFile::WriteOther;
    EXPECT_FALSE(QFile::permissions(folder.filePath(QStringLiteral("settings.ini"))) & others);
}

TEST_F(MarkersTest, WhoMayNotWriteTheFolderDoesNotEnterIt) {
    // 022 takes the write right from group and others, whatever the caller had set; the old mask
    // is put back at the end.
    const mode_t before = umask(022);
    const auto modeOf = [](const QString& path) {
        struct stat now{};
        stat(qPrintable(path), &now);
        // 07777 keeps the setgid bit and drops the file type.
        return now.st_mode & 07777;
    };
    const QString fresh = folder.filePath("new/books");
    setDataRoot(fresh);
    EXPECT_EQ(modeOf(fresh), 0700u);
    // The second mode is the one wanted after setDataRoot: who lacks the write right loses the
    // other rights too. In 0757 the group has r-x and gets 0, while others keep rwx, hence 0707.
    constexpr std::pair<mode_t, mode_t> modes[] = {{0755, 0700}, {02775, 02770}, {0777, 0777}, {0757, 0707}};
    for (const auto& [found, left] : modes) {
        ASSERT_EQ(chmod(qPrintable(fresh), found), 0);
        setDataRoot(fresh);
        EXPECT_EQ(modeOf(fresh), left) << std::oct << found;
    }
    umask(before);
}

TEST_F(MarkersTest, AGroupThatSharesTheFolderSharesWhatIsMadeThere) {
    const mode_t before = umask(022);
    QFile::setPermissions(folder.path(), QFile::permissions(folder.path()) | QFile::WriteGroup);
    setDataRoot(folder.path());
    setMarker(Marker::CallLog, "1");
    const QString file = markerPath(Marker::CallLog);
    for (const QString& made : {file, QFileInfo(file).path()})
        EXPECT_TRUE(QFile::permissions(made).testFlag(QFile::WriteGroup)) << qPrintable(made);
    umask(before);
}

TEST_F(MarkersTest, AGroupThatSharesTheFolderSharesTheSettings) {
    constexpr QFile::Permissions group = QFile::ReadGroup | QFile::WriteGroup, other = QFile::ReadOther;
    const QString file = folder.filePath(QStringLiteral("settings.ini"));
    QFile::setPermissions(folder.path(), QFile::permissions(folder.path()) | group);
    for (const char* value : {"first", "second"}) {
        setSetting("x", "y", value);
        EXPECT_EQ(QFile::permissions(file) & (group | other), group) << value;
        // Opens the file to others, so that the second write has to close it again.
        QFile::setPermissions(file, QFile::permissions(file) | other);
    }
}

TEST_F(MarkersTest, ASettingThatCannotBeWrittenIsNoSuccess) {
    ASSERT_TRUE(QDir(folder.path()).mkdir("settings.ini"));  // closed to everybody, also to root
    EXPECT_THROW(setSetting("x", "y", "1"), sqlserver::Error);
}
