// Restores backups. The backup's books are checked in a copy before they replace the present ones, so that a faulty
// backup changes nothing. A script that calls a restore only goes on after success.
#pragma once

#include <QString>

void RestoreCompanyDatabase();
// Asks for a backup and puts it in place of books that can't be opened. False: nothing was restored.
bool RestoreLostDatabase(const QString& database);
// Puts the unpacked books `copy` in place of a database that can't be opened, whose file is kept under another name.
void replaceLostDatabase(const QString& database, const QString& copy);
QString fileOfDatabase(const QString& database);  // path of the database's file; "": the server lacks the database
void RestoreIntoScratchDatabase();                // restores a backup beside the books, for scripts to read
void RestoreAttachmentFiles();                    // adds a backup's attached files to the company's
