// Tables of the main catalog that travel inside a backup of the books: options of the menus, and users without their
// passwords.
#pragma once

#include <QString>

#include <functional>

namespace sqlserver {
class Connection;
}

void addTravellingTables(const QString& backupFile);  // adds menu options and users to a backup that isn't packed yet
void useBackupFile(const QString& backupFile, const std::function<void(sqlserver::Connection&)>& use);
