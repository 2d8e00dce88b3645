// The options of the menus and the users live in the main catalog; copies of them travel inside a backup of the books.
#pragma once

#include <QString>

#include <functional>

namespace sqlserver {
class Connection;
}

void addTravellingTables(const QString& backupFile);  // the live books are not written, so nobody is waited for
void useBackupFile(const QString& backupFile, const std::function<void(sqlserver::Connection&)>& use);
