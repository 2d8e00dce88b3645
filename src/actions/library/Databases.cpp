// Functions that work on whole databases.
#include "actions/Command.h"
#include "actions/library/Supervisor.h"
#include "admin/backup/AutoBackupWindow.h"
#include "admin/backup/Backup.h"
#include "admin/backup/BackupWindow.h"
#include "admin/backup/Restore.h"
#include "admin/backup/SecondDatabase.h"
#include "catalog/Options.h"
#include "catalog/chores/DatabaseChores.h"

#include <QScopedValueRollback>

namespace {

// For work whose script only goes on after its success.
void stopUnless(bool done, const Call& call) {
    if (!done) call.stop();
}

// Folder and password mode hold while the window is open: later backups, such as that on leaving, are ordinary ones.
void backUp(Call& call) {
    BackupState& state = backupState();
    const QScopedValueRollback folder(state.BackupAttachmentFolder, call.form.ExpandPlainText(call.p1).trimmed());
    const QScopedValueRollback mode(state.BackupPasswordMode, call.p2.trimmed().toLower());
    BackupWindow window(call.window.widget());
    window.exec();
    stopUnless(window.isSound(), call);
}

// Where the settings name a folder for backups, only supervisors choose another, as in the backup window.
void setAutoBackup(Call& call) {
    if (optionText(u"FormBackup").isEmpty() || askedBySupervisor(call)) AutoBackupWindow(call.window.widget()).exec();
}

}  // namespace

extern const Commands databaseFunctions = {
    {"Backup", In::Library, "attachment folder; \"password\"", "Opens the backup window", backUp},
    {"Restore", In::Library, "", "Replaces the company's books by a backup, after a question",
     [](Call& call) {
         if (askedBySupervisor(call)) stopUnless(RestoreCompanyDatabase(), call);
     }},
    {"RestoreAttachment", In::Library, "", "Takes the attachments out of a backup",
     [](Call& call) {
         if (askedBySupervisor(call)) stopUnless(RestoreAttachmentFiles(), call);
     }},
    {"SettingAutoBackup", In::Library, "", "Opens the settings of the automatic backup", setAutoBackup},
    {"RestoreSpecial", In::Library, "", "Opens a backup beside the books, as the catalog NewDataBase",
     [](Call& call) { stopUnless(RestoreIntoScratchDatabase(), call); }},
    {"ConnectDataBase", In::Library, "catalog or \"NewDataBase\"",
     "Makes it the second database, from which scripts take rows",
     [](Call& call) { OpenNewDatabaseConnection(call.p1); }},
    {"MoveAsnad", In::Library, "table", "Reads a table of codes of the second database; it changes nothing",
     [](Call& call) { ScanLeafCodes(call.p1); }},
    {"LoadDictionary", In::Library, "", "Changes nothing: reports read the company's own options", [](Call&) {}},
    {"SaveDictionary", In::Library, "", "Changes nothing: there is no second copy of the options", [](Call&) {}},
    {"ReopenDatabases", In::Library, "", "Opens the company again and reads its options",
     [](Call&) { ReopenDatabases(); }},
};
