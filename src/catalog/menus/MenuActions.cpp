/*
 * Keeps one QAction for each menu code and dresses it with the caption, key, font and icon of its
 * entry. level() asks action() for each entry of a menu; action() creates and fills what is new
 * and otherwise hands out the action it has. Triggering passes the menu code to the function given
 * to the constructor. The free functions turn stored fonts and keys into those of Qt.
 */
#include "catalog/menus/MenuActions.h"

#include "catalog/Options.h"
#include "session/Prompts.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"

#include <QKeySequence>

namespace {

// The "&" of a caption is a letter, that of a number its access key.
QString menuText(const MenuEntry& entry) {
    return QString(entry.Caption).replace(u'&', QStringLiteral("&&"));
}

// The program's own text font stands in for the usual one, which has no Persian digits.
QString shownFamily(const QString& stored) {
    return stored.isEmpty() || stored == session().ProgramFontName ? textFont().family() : stored;
}

}  // namespace

QFont menuFont(const MenuEntry& entry) {
    QFont font(shownFamily(entry.FontName));
    if (entry.FontSize > 0) font.setPointSize(entry.FontSize);
    const QString style = entry.FontStyle.trimmed();
    // The style is one word, so at most one of the three is set. A size of 0 leaves Qt's default
    // size.
    font.setBold(style == u"Bold");
    font.setItalic(style == u"Italic");
    font.setUnderline(style == u"Underline");
    return font;
}

MenuActions::MenuActions(QObject* parent, Run run, IconOf iconOf)
    : QObject(parent), m_run(std::move(run)), m_iconOf(std::move(iconOf)) {}

QKeySequence storedKey(QString text) {
    text.replace(QLatin1String("PgDn"), QLatin1String("PgDown"), Qt::CaseInsensitive);
    // Portable text has the same key names whatever the language of the system.
    return QKeySequence::fromString(text.trimmed(), QKeySequence::PortableText);
}

QAction* MenuActions::action(const MenuEntry& entry, int position) {
    if (entry.isSeparator()) {
        auto* separator = new QAction(this);
        separator->setSeparator(true);
        m_separators += separator;
        return separator;
    }
    // A reference into the hash, so that a new action is stored by assigning it. An entry seen
    // before isn't filled again; its changed caption or font shows only after clear().
    QAction*& action = m_actions[entry.MenuCode];
    if (!action) {
        action = new QAction(this);
        fill(*action, entry);
        // The code is captured, not the entry, which may be gone by the time the action is
        // triggered.
        connect(action, &QAction::triggered, this, [this, code = entry.MenuCode] {
            try {
                m_run(code);
            } catch (const std::exception& error) {  // Qt's menu tidies nothing up when an exception passes it
                showError(error);
            }
        });
    }
    // The action is shared, so the number given last is the one shown wherever text() is. Position
    // 0 leaves the text alone.
    if (position > 0) action->setText(numberedCaption(menuText(entry), position));
    return action;
}

void MenuActions::fill(QAction& action, const MenuEntry& entry) const {
    action.setText(menuText(entry));
    // Set explicitly, since Qt would otherwise derive it from the text, and the buttons would show
    // the number of the menu.
    action.setIconText(entry.Caption);
    action.setData(entry.MenuCode);
    action.setShortcut(storedKey(entry.ShortCut));
    action.setToolTip(entry.Hint.isEmpty() ? entry.Caption : entry.Hint);
    action.setFont(menuFont(entry));
    action.setProperty("menuColor", entry.Color);
    if (m_iconOf && entry.ImageIndex >= 0) action.setIcon(m_iconOf(entry.ImageIndex));
}

QList<QAction*> MenuActions::level(const std::vector<MenuEntry>& entries, bool numbered) {
    QList<QAction*> result;
    int position = 0;
    for (const MenuEntry& entry : entries) {
        // Separators take no number: an entry, a line and an entry are numbered 1 and 2.
        if (!entry.isSeparator()) ++position;
        result += action(entry, numbered ? position : 0);
    }
    return result;
}

// Pointers handed out by action() and level() are dangling after this, so menus must be filled
// anew.
void MenuActions::clear() {
    qDeleteAll(m_actions);
    qDeleteAll(m_separators);
    m_actions.clear();
    m_separators.clear();
}

QString keyButtonText(const MenuEntry& entry) {
    if (entry.ShortCut.isEmpty()) return entry.Caption;
    if (session().BiDiModeText == u"LeftToRight") return entry.Caption + QStringLiteral(" [") + entry.ShortCut + u']';
    return entry.ShortCut + u' ' + entry.Caption;
}

QFont keyButtonFont() {
    const bool leftToRight = session().BiDiModeText == u"LeftToRight";
    const QString name = leftToRight ? QString() : optionText(u"HotKeyFont");
    // From right to left the options decide, with 11 for a size that isn't set, and text of any
    // kind in HotKeyStyle means bold. From left to right it is 10 and bold.
    const int size = leftToRight ? 10 : optionNumber(u"HotKeySize");
    QFont font(shownFamily(name), size > 0 ? size : 11);
    font.setBold(leftToRight || !optionText(u"HotKeyStyle").isEmpty());
    return font;
}
