/*
 * Offers the ways to update in a tray icon, whose menu entries run commands of the program's own
 * "Functions" definition. The icon is a child of the main window, where later calls find it again,
 * so it is built at most once per window and afterwards only shown or hidden.
 */
#include "admin/update/UpdateIcon.h"

#include "admin/update/UpdateService.h"
#include "session/Direction.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/look/Icons.h"

#include <QApplication>
#include <QMenu>
#include <QSystemTrayIcon>

namespace {

constexpr std::pair<Phrase, const char*> entries[] = {
    {{u"به روزرساني دستي", u"Update from files", u"تحديث يدوي"}, "UpdateFromFiles#;;#"},
    {{u"به روزرساني از سرور", u"Update from the server", u"تحديث من الخادم"}, "UpdateFromServer#;;#"},
    {{u"دريافت فايل exe", u"Get the program file", u"تنزيل ملف البرنامج"}, "UpdateFromServer#exe;;#"},
    {{u"به روزرساني جامع", u"Complete update", u"تحديث شامل"}, "UpdateFromServer#xml;1;#"},
};

QSystemTrayIcon* makeIcon(QWidget& mainWindow) {
    auto* tray = new QSystemTrayIcon(icon("cloud-arrow-down"), &mainWindow);
    tray->setToolTip(QStringLiteral("Velmora Live Update  نرم افزار به روزرساني ولمورا  "));
    auto* menu = new QMenu(&mainWindow);
    menu->setLayoutDirection(sessionDirection());
    for (const auto& entry : entries) {
        // The action keeps a reference to its entry, which is valid because the table has static
        // storage.
        menu->addAction(entry.first, menu, [&entry] {
            // While a modal window is open, the entry brings that one to the front instead of
            // starting a command beside it.
            if (QWidget* unfinished = QApplication::activeModalWidget()) return unfinished->activateWindow();
            services().definitions->run("Functions", entry.second, {}, {});
        });
    }
    tray->setContextMenu(menu);
    // The desktop opens a context menu by itself on a right click only; this adds the plain click.
    QObject::connect(tray, &QSystemTrayIcon::activated, menu, [menu](QSystemTrayIcon::ActivationReason reason) {
        if (reason == QSystemTrayIcon::Trigger) menu->popup(QCursor::pos());
    });
    return tray;
}

}  // namespace

void showUpdateIcon(QWidget& mainWindow) {
    // Evaluated at each call, so call this again after the user or the update settings have
    // changed.
    const bool wanted = session().CurrentUserSupervisor == 1 && UpdateService::isSetUp();
    auto* tray = mainWindow.findChild<QSystemTrayIcon*>();
    if (!tray && wanted) tray = makeIcon(mainWindow);
    if (tray) tray->setVisible(wanted);
}
