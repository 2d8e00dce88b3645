/*
 * Turns a key press into a text such as "Shift+F9" and uses that text for every lookup.
 * RunFormHotKey() stops at the first binding it finds, so a stored one hides a fixed one. Commands
 * for the window go through the caller's WindowCommand, those for the main window through
 * services().definitions. Only stored bindings are written to the action log.
 */
#include "formbuilder/layout/HotKeys.h"

#include "catalog/Options.h"
#include "catalog/menus/Menus.h"
#include "catalog/users/ActionLog.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"

namespace {

// Return and the keypad's Enter share one name, so a single binding serves both.
struct NamedKey {
    int key;
    QStringView name;
};
constexpr NamedKey namedKeys[] = {
    {Qt::Key_Return, u"Enter"},  {Qt::Key_Enter, u"Enter"}, {Qt::Key_Escape, u"Esc"}, {Qt::Key_PageUp, u"PgUp"},
    {Qt::Key_PageDown, u"PgDn"}, {Qt::Key_End, u"End"},     {Qt::Key_Home, u"Home"},  {Qt::Key_Up, u"Up"},
    {Qt::Key_Down, u"Down"},     {Qt::Key_Insert, u"Ins"},  {Qt::Key_Delete, u"Del"},
};

struct FixedKey {
    QStringView key, command;
    bool ofMainWindow;
};
constexpr FixedKey fixedKeys[] = {
    {u"F1", u"Help", false},
    {u"F11", u"Cal", false},
    {u"Esc", u"Close", false},
    {u"F8", u"StartMenu", true},
    {u"Ctrl+F10", u"FormDetails", true},
    {u"Ctrl+F11", u"ReportWizard", true},
};

QString prefix(Qt::KeyboardModifiers modifiers) {
    // Drops other modifiers, such as the one Qt sets for keypad keys, which would make the
    // comparisons below fail: Ctrl with the keypad's Enter still gives "Ctrl+Enter".
    const auto held = modifiers & (Qt::ControlModifier | Qt::ShiftModifier | Qt::AltModifier);
    if (held == Qt::ControlModifier) return QStringLiteral("Ctrl+");
    if (held == Qt::ShiftModifier) return QStringLiteral("Shift+");
    return held == Qt::AltModifier ? QStringLiteral("Alt+") : QString();
}

void runMainWindow(const MenuEvent& event) {
    services().definitions->run(event.name, event.param1, event.param2, event.param3);
}

bool runFixedKey(const QString& text, const TFormInfo& form, const WindowCommand& command) {
    // Without this option Esc counts as unbound here; a stored binding for it has already been
    // tried by then.
    if (text == u"Esc" && !optionIs(u"EscHotKey", u"فعال")) return false;
    for (const FixedKey& fixed : fixedKeys) {
        if (fixed.key != text) continue;
        if (fixed.ofMainWindow) {
            services().definitions->run(fixed.command.toString(), QString::number(form.ObjectId), {}, {});
        } else {
            command(fixed.command.toString(), {}, {}, {});
        }
        return true;
    }
    return false;
}

}  // namespace

QString keyText(int key, Qt::KeyboardModifiers modifiers) {
    QString name;
    // Qt's codes for letter keys are the capital letters themselves, so the code can serve as the
    // character.
    if (key >= Qt::Key_A && key <= Qt::Key_Z) name = QChar(char16_t(key));
    if (key >= Qt::Key_F1 && key <= Qt::Key_F11) name = QStringLiteral("F%1").arg(key - Qt::Key_F1 + 1);
    for (const NamedKey& named : namedKeys) {
        if (named.key == key) name = named.name.toString();
    }
    // The prefix is added only to a key that has a name, so pressing Ctrl alone gives "" and not
    // "Ctrl+".
    return name.isEmpty() ? QString() : prefix(modifiers) + name;
}

bool RunFormHotKey(int key, Qt::KeyboardModifiers modifiers, TFormInfo& form, const WindowCommand& command) {
    const QString text = keyText(key, modifiers);
    if (text.isEmpty()) return false;
    if (const auto own = keyEvent(form, text)) {
        WriteActionLog(form, own->Caption);
        command(own->name, own->param1, own->param2, own->param3);
        return true;
    }
    const auto shared = keyOfMainWindow(text);
    if (!shared) {
        // Tried before closedKey(), so a key with a working fixed meaning never brings up the
        // message about a missing right.
        if (runFixedKey(text, form, command)) return true;
        // A colleague's key that does nothing looks broken.
        if (const QString closed = closedKey(form, text); !closed.isEmpty())
            ShowAlert(closed + QStringLiteral(": ") + messageText(messages::noRight));
        return false;
    }
    WriteActionLog(form, shared->Caption);
    runMainWindow(*shared);
    return true;
}
