// Settings of this installation that belong to no company: passwords, keys, addresses. They stand in one file of the
// data folder, which only its owner can read, or his group if they share the folder. SettingsFile.cpp has the defaults.
#pragma once

#include <QString>

enum class Setting {
    ServerPassword,
    ServerPasswordSecond,
    FixedLoginName,
    FixedLoginPassword,
    DefaultAccountName,
    DefaultAccountPassword,
    CipherKey,
    UnattendedUser,
    BackupPassword,
    PackagePassword
};

QString setting(Setting key);
void setSetting(Setting key, const QString& value);
QString setting(const QString& group, const QString& key, const QString& fallback = {});  // free values
void setSetting(const QString& group, const QString& key, const QString& value);

// In a file of the same form that isn't this one; "group/key" names the value.
void writeSetting(const QString& file, const QString& name, const QString& value);
