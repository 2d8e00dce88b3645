// Functions that work on whole databases.
#include "actions/Command.h"
#include "admin/backup/AutoBackupWindow.h"
#include "admin/backup/Backup.h"
#include "admin/backup/BackupWindow.h"
#include "admin/backup/Restore.h"

namespace {

void backUp(Call& call) {
    backupState().BackupAttachmentFolder = call.form.ExpandPlainText(call.p1).trimmed();
    backupState().BackupPasswordMode = call.p2.trimmed().toLower();
    BackupWindow(call.window.widget()).exec();
}

const Command commands[] = {
    {"Backup", In::Library, "attachment folder; \"password\"", "Opens the backup window", backUp},
    {"Restore", In::Library, "", "Replaces the company's books by a backup, after a question",
     [](Call&) { RestoreCompanyDatabase(); }},
    {"RestoreAttachment", In::Library, "", "Takes the attachments out of a backup",
     [](Call&) { RestoreAttachmentFiles(); }},
    {"SettingAutoBackup", In::Library, "", "Opens the settings of the automatic backup",
     [](Call& call) { AutoBackupWindow(call.window.widget()).exec(); }},
};

}  // namespace

CommandFamily databaseCommands() {
    return {"Databases", commands};
}
