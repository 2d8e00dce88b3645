// Settings that are secrets: a PIN, a service's password. They lie sealed in the settings file, and the key lies in
// the configuration folder of the system's user, so a copy of the data folder gives none of them away.
#pragma once

#include <QString>

// A secret that somebody wrote into the settings file by hand is sealed when it is first read. It reads as empty if the
// key doesn't open it.
QString secretSetting(const QString& group, const QString& key, const QString& fallback = {});
void setSecretSetting(const QString& group, const QString& key, const QString& value);  // DeviceError without a key
