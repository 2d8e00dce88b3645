// Second database beside the open company's, for scripts that take rows from it or move rows into it.
#pragma once

#include <QString>

// Opens the second database. "NewDataBase" stands for the scratch database, once a backup was tested or restored there.
void OpenNewDatabaseConnection(const QString& catalog);
void ScanLeafCodes(const QString& table);  // throws if the second database lacks this table of codes; else does nothing
