// The options of the menus and the users live in the main catalog; copies of them travel inside a backup of the books.
#pragma once

#include <QString>

void addTravellingTables(const QString& backupFile);  // the live books are not written, so nobody is waited for
