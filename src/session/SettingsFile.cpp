#include "session/SettingsFile.h"

#include "session/Markers.h"
#include "session/UserPath.h"
#include "sqlserver/Error.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSettings>

namespace {

struct SettingRow {
    Setting key;
    const char* name;
    const char* start;  // what an installation begins with; the administrator changes it in the file
};

constexpr SettingRow settingRows[] = {
    {Setting::ServerPassword, "server/password", "8051962"},
    {Setting::ServerPasswordSecond, "server/password2", "xk@790831"},
    {Setting::FixedLoginName, "server/fixedLogin", "suite"},
    {Setting::FixedLoginPassword, "server/fixedPassword", "quorvile"},
    {Setting::DefaultAccountName, "login/defaultName", "6093"},
    {Setting::DefaultAccountPassword, "login/defaultPassword", "6093"},
    {Setting::CipherKey, "texts/cipherKey", "w7r3y9i5p1s8f4h2k6x0vnlb"},
    {Setting::UnattendedUser, "login/unattendedUser", ""},
    {Setting::BackupPassword, "backup/password", ""},
    {Setting::PackagePassword, "packages/password", "wyn@4729"},
};

QString fileName() {
    return dataRoot() + QStringLiteral("/settings.ini");
}

const SettingRow& rowOf(Setting key) {
    for (const SettingRow& row : settingRows) {
        if (row.key == key) return row;
    }
    Q_UNREACHABLE();
}

QString read(const QString& name, const QString& fallback) {
    return QSettings(fileName(), QSettings::IniFormat).value(name, fallback).toString();
}

// The file holds passwords. Only its owner reads it, and his group where several people share the data folder.
void write(const QString& name, const QString& value) {
    constexpr QFile::Permissions owner = QFile::ReadOwner | QFile::WriteOwner,
                                 group = QFile::ReadGroup | QFile::WriteGroup;
    QDir().mkpath(dataRoot());
    // Sets the file's rights before anything stands in it.
    if (QFile file(fileName()); !file.exists() && file.open(QIODevice::WriteOnly))
        file.setPermissions(QFile::permissions(dataRoot()).testFlag(QFile::WriteGroup) ? owner | group : owner);
    writeSetting(fileName(), name, value);
    QFile::setPermissions(fileName(), QFile::permissions(fileName()) & (owner | group));
}

}  // namespace

// On a full disk Qt would empty the file and call that a success, and of a closed one it says nothing unasked.
void writeSetting(const QString& file, const QString& name, const QString& value) {
    constexpr qint64 plenty = 1 << 20;
    QSettings settings(file, QSettings::IniFormat);
    if (settings.contains(name) && settings.value(name).toString() == value) return;
    if (!hasRoom(QFileInfo(file).path(), plenty))
        throw sqlserver::Error(sqlserver::ErrorKind::Storage, QStringLiteral("The disk is full: '%1'").arg(file));
    settings.setValue(name, value);
    settings.sync();
    if (settings.status() != QSettings::NoError)
        throw sqlserver::Error(sqlserver::ErrorKind::Storage,
                               QStringLiteral("The file can't be written: '%1'").arg(file));
}

QString setting(Setting key) {
    const SettingRow& row = rowOf(key);
    return read(QString::fromLatin1(row.name), QString::fromLatin1(row.start));
}

void setSetting(Setting key, const QString& value) {
    write(QString::fromLatin1(rowOf(key).name), value);
}

QString setting(const QString& group, const QString& key, const QString& fallback) {
    return read(group + QLatin1Char('/') + key, fallback);
}

void setSetting(const QString& group, const QString& key, const QString& value) {
    write(group + QLatin1Char('/') + key, value);
}
