// A second company database beside the open one: scripts take rows from it or move rows into it.
#pragma once

#include <QString>

// "NewDataBase" is the catalog that the last test or restore of a backup made.
void OpenNewDatabaseConnection(const QString& catalog);
void ScanLeafCodes(const QString& table);  // fails where the second database has no such table, and changes nothing
