/*
 * Decides whether a command given at the program's start may run for the user in the session. A
 * supervisor passes at once; others may open a company or a definition unless that is a layout,
 * and whatever remains has to match an entry on the main menu of one of the companies. So the
 * session has to hold its user before mayStartWith is asked.
 */
#include "shell/start/Arguments.h"

#include "catalog/Definition.h"
#include "catalog/menus/Menus.h"
#include "session/Session.h"
#include "shell/company/Companies.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

bool isCommand(const MenuEvent& event, const QStringList& command) {
    const QString* parameters[] = {&event.param1, &event.param2, &event.param3};
    // Parameters that the command leaves out count as empty, so a menu entry with one more
    // parameter doesn't match.
    if (!sameName(event.name.trimmed(), command.value(0).trimmed())) return false;
    for (int index = 0; index < 3; ++index)
        if (parameters[index]->trimmed() != command.value(index + 1).trimmed()) return false;
    return true;
}

// Goes down through the children too: an entry without an event of its own can still lead to one
// that matches.
bool offer(const std::vector<MenuEntry>& entries, const QStringList& command) {
    return std::ranges::any_of(entries, [&](const MenuEntry& entry) {
        const auto event = menuEvent(entry.MenuCode);
        return (event && isCommand(*event, command)) || offer(entry.children, command);
    });
}

bool isOnHisMenus(const QStringList& command) {
    return std::ranges::any_of(listCompanies(), [&](const CompanyEntry& company) {
        const int start = definitionId(company.AppForm.trimmed());
        return start != 0 && offer(menuEntries(start, MenuKind::Main), command);
    });
}

// Everybody may print, but a layout that no window gives a condition prints the documents of the whole year.
bool isLayout(const QString& name) {
    const auto opened = definition(name);
    return opened && opened->object.ByName(u"Model").toInt() == 2;
}

}  // namespace

bool mayStartWith(const QStringList& command) {
    if (session().CurrentUserSupervisor == 1) return true;
    const QString name = command.value(0).trimmed(), opened = command.value(1).trimmed();
    // Behind a comma, the first parameter holds the options.
    const bool hasOptions = opened.contains(u',') || !(command.value(2) + command.value(3)).trimmed().isEmpty();
    const bool isOpening = sameName(name, u"Execute") || (sameName(name, u"ShowObject") && !hasOptions);
    if (!isOpening) return isOnHisMenus(command);
    // Looked up as a plain ShowObject, whichever action was given: a menu entry that opens the
    // layout with options doesn't count.
    return !isLayout(opened) || isOnHisMenus({QStringLiteral("ShowObject"), opened});
}
