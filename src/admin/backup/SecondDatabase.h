// A second company database beside the open one: scripts take rows from it or move rows into it.
#pragma once

#include <QString>

// Opens a database beside the company's. "NewDataBase" means the one that the last test or restore of a backup made.
void OpenNewDatabaseConnection(const QString& catalog);
void ScanLeafCodes(const QString& table);  // fails if the second database lacks the table; changes nothing
