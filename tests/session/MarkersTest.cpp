#include "session/Markers.h"

#include "session/SettingsFile.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

class MarkersTest : public testing::Test {
protected:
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
