// Brings backups back. The copy is opened beside the books first and then replaces them in one step: when anything is
// wrong with it, the books stay as they were. What it replaces is kept beside it. The script that asked goes on only
// after a restore that was done.
#pragma once

#include <QString>

void RestoreCompanyDatabase();
// For books that can't be opened. False: nothing was restored.
bool RestoreLostDatabase(const QString& database);
// The same from an unpacked copy. A file that is no database any more can't be written over: it is moved aside.
void replaceLostDatabase(const QString& database, const QString& copy);
QString fileOfDatabase(const QString& database);  // of the embedded server; "" for one that it doesn't have
void RestoreIntoScratchDatabase();                // for scripts that take single tables from a backup
void RestoreAttachmentFiles();                    // the files of a backup back into the folder of attachments
