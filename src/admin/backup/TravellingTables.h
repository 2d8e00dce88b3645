// The options of the menus and the users live in the main catalog; copies of them travel inside a backup of the books.
#pragma once

#include <QString>

#include <functional>

namespace sqlserver {
class Connection;
}

void addTravellingTables(const QString& backupFile);  // writes into the backup alone, so nobody has to wait
void useBackupFile(const QString& backupFile, const std::function<void(sqlserver::Connection&)>& use);
