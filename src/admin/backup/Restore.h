// Brings backups back. The copy is opened beside the books first and then replaces them in one step: when anything is
// wrong with it, the books stay as they were. The script that asked goes on only after a restore that was done.
#pragma once

void RestoreCompanyDatabase();
void RestoreIntoScratchDatabase();  // for scripts that take single tables from a backup
void RestoreAttachmentFiles();      // the files of a backup back into the folder of attachments
