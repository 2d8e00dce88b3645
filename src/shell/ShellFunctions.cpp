/*
 * Runs the backup functions that menus call by name, either one directly or several as the steps
 * of a script; a name that isn't in the table gets a notice instead.
 */
#include "shell/ShellFunctions.h"

#include "admin/backup/AutoBackupWindow.h"
#include "admin/backup/BackupWindow.h"
#include "admin/backup/Restore.h"
#include "catalog/formulas/Scripts.h"
#include "session/Services.h"

namespace {

constexpr Phrase notBuilt{u"این فرمان هنوز در برنامه نیست: ", u"This command is not part of the program yet: ",
                          u"هذا الأمر ليس في البرنامج بعد: "};

struct ShellFunction {
    // `run` is a plain function pointer, so the lambdas in the table can't capture anything.
    const char* name;
    void (*run)();
};
constexpr ShellFunction functions[] = {
    {"Backup", [] { BackupWindow().exec(); }},
    {"Restore", [] { RestoreCompanyDatabase(); }},
    {"RestoreAttachment", [] { RestoreAttachmentFiles(); }},
    {"SettingAutoBackup", [] { AutoBackupWindow().exec(); }},
};

void runFunction(const QString& name) {
    for (const ShellFunction& function : functions) {
        if (name == QLatin1String(function.name)) return function.run();
    }
    ShowAlertErr(notBuilt.text() + name);
}

}  // namespace

void runShellFunction(const QString& name, const QString& script) {
    if (name.isEmpty()) return;
    if (name != QLatin1String("Functions")) return runFunction(name);
    // Steps run in order and only their names count. An unknown one shows its notice, and the next
    // still runs.
    for (const ScriptStep& step : ParseActionScript(script)) runFunction(step.name);
}
