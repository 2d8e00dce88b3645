// Restores backups. The backup's books are first opened as a copy, and then replace the present books in one step, so
// that a faulty backup changes nothing. The replaced books are kept as a file. The calling script only goes on after a
// finished restore.
#pragma once

#include <QString>

void RestoreCompanyDatabase();
// Replaces books that can't be opened by a backup. False: nothing was restored.
bool RestoreLostDatabase(const QString& database);
// Replaces books that can't be opened by an unpacked copy. A file that is no database any more can't be written over,
// so it is moved aside.
void replaceLostDatabase(const QString& database, const QString& copy);
QString fileOfDatabase(const QString& database);  // path; "" if the embedded server lacks the database
void RestoreIntoScratchDatabase();                // for scripts that take single tables from a backup
void RestoreAttachmentFiles();                    // puts a backup's files into the folder of attachments
