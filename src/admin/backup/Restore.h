// Restores backups. A backup is checked before its books replace the present ones, so that a faulty backup changes
// nothing. A script that calls a restore only goes on after success.
#pragma once

#include <QString>

#include <optional>

void RestoreCompanyDatabase();
// Copies a database beside its file before a restore replaces it, since the backup may be the wrong one. `next`: file
// of the database that replaces it; "": on a server. Returns the copy's file name; "" if `next` holds all of it, or the
// user goes on without a copy; nothing if he gives up.
std::optional<QString> copyOfFormer(const QString& database, const QString& next = {});
// Asks for a backup and puts it in place of books that can't be opened. False: nothing was restored.
bool RestoreLostDatabase(const QString& database);
// Restores a database from the file `copy`, even if the database can't be opened. Its old file is kept under another
// name.
void replaceLostDatabase(const QString& database, const QString& copy);
QString fileOfDatabase(const QString& database);  // path of the database's file; "": the server lacks the database
void RestoreIntoScratchDatabase();                // restores a backup beside the books, for scripts to read
void RestoreAttachmentFiles();                    // brings a backup's attached files back, over those of the same names
