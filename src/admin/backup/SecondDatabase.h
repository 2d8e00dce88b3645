// Second database beside the open company's, for scripts that take rows from it or move rows into it.
#pragma once

#include <QString>

// Opens the second database. "NewDataBase" stands for the scratch database, once a backup was tested or restored there.
void OpenNewDatabaseConnection(const QString& catalog);
void ScanLeafCodes(const QString& table);  // reads a code table of the second database; fails if there is none
