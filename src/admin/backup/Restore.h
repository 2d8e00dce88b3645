// Restores backups. A backup is checked before its books replace the present ones, so that a faulty backup changes
// nothing. Each restore asks for the backup, and tells the user why it didn't take place. It returns false then, and
// also when it has brought a whole installation back, for which the program starts again.
#pragma once

#include <QString>

#include <optional>

class ZipArchive;

bool RestoreCompanyDatabase();
inline int restoredCompanies = 0;                   // how often a backup has taken the place of the open books
bool RestoreLostDatabase(const QString& database);  // puts the backup in place of books that can't be opened
bool RestoreIntoScratchDatabase();                  // restores the backup beside the books, for scripts to read
bool RestoreAttachmentFiles();
bool hasAttachments(const ZipArchive& backup);  // in it, or in a folder beside it
// Brings attached files back. Other files of the same names are kept under new ones, and the user is told.
void unpackAttachments(const ZipArchive& backup, const QString& folder);
// Copies a database beside its file before a restore replaces it, since the backup may be the wrong one. `next`: file
// of the database that replaces it; "": on a server. Returns the copy's file name; "" if `next` holds all of it, or the
// user goes on without a copy; nothing if he gives up.
std::optional<QString> copyOfFormer(const QString& database, const QString& next = {});
// Restores a database from the file `copy`, even if the database can't be opened. Its old file is kept under another
// name.
void replaceLostDatabase(const QString& database, const QString& copy);
QString fileOfDatabase(const QString& database);  // path of the database's file; "": the server lacks the database
