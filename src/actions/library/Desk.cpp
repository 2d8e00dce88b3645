// The user's own arrangements, and upkeep of the installation.
#include "actions/Command.h"
#include "actions/library/Supervisor.h"
#include "admin/definitions/CodeExchange.h"
#include "admin/definitions/HotKeyWindow.h"
#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/chores/RegistryValues.h"
#include "pickers/GridSearch.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/SettingsFile.h"

#include <QFileInfo>

namespace {

// The menus are those of all users.
void editKeys(Call& call) {
    const int named = call.p1.trimmed().isEmpty() ? call.form.ObjectId : definitionId(call.p1.trimmed());
    if (named == 0) return;
    if (!DmLocal().GetUserAccess(named).CanEdit) return ShowInfoBox(messageText(messages::noRight));
    editHotKeys(named);
}

void updateDatabase(Call& call) {
    static constexpr Phrase done{u"دستورهای فایل \u2066%1\u2069 اجرا شد.", u"The statements of %1 were run.",
                                 u"نفذت أوامر الملف \u2066%1\u2069."},
        noScript{u"فایل \u2066%1\u2069 وجود ندارد؛ چیزی تغییر نکرد.", u"There is no file %1; nothing was changed.",
                 u"الملف \u2066%1\u2069 غير موجود، لم يتغير شيء."},
        noMinimizing{u"پاکسازی و کوچک‌سازی پایگاه در این نسخه وجود ندارد.",
                     u"This version can't clean up or shrink the database.",
                     u"لا توجد إجراءات لتنظيف القاعدة أو تصغيرها في هذا الإصدار."};
    if (!askedBySupervisor(call)) return;
    const QString script = QStringLiteral("Update DB.sql");
    const bool exists = QFileInfo::exists(mappedPath(script));
    if (exists) {
        call.run("RunSQLLoad", script);
        DmHesab().SetOptions();
    }
    ShowInfoBox((exists ? done : noScript).text().arg(script) + u'\n' + noMinimizing.text());
}

void setStartPage(Call&) {
    if (const QString address = setting("web", "startPage"); !address.isEmpty())
        WriteRegistryValue("HKEY_CURRENT_USER", R"(\Software\Microsoft\Internet Explorer\Main)", "Start Page", address,
                           RegistryType::String);
}

}  // namespace

extern const Commands deskFunctions = {
    {"ShowHotkey", In::Library, "[definition]",
     "Edits captions, keys and order of its menu entries; without a name this window's", editKeys},
    {"FindInGrid", In::Library, "", "Asks for a text and goes to a cell that holds it, upwards or downwards",
     [](Call& call) { searchInGrid(call.grid()); }},
    {"UpdateDatabase", In::Library, "", "Runs the file \"Update DB.sql\" of the program's folder; for supervisors",
     updateDatabase},
    {"ExchangeCode", In::Library, "table of definitions; old code; new code",
     "Replaces the code in the table's columns of codes; for supervisors",
     [](Call& call) {
         if (askedBySupervisor(call)) CodeExchange(call.p1, call.p2, call.p3);
     }},
    {"DefaultWebSite", In::Library, "", "Keeps the setting web/startPage as the start page of the browser",
     setStartPage},
};
