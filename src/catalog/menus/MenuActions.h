// The QAction of each menu entry. Menu, ribbon, tiles and key buttons share it, so an entry is enabled, renamed and
// triggered in one place. A menu shows text(), with the entry's number; buttons show iconText().
#pragma once

#include "catalog/menus/Menus.h"

#include <QAction>
#include <QHash>
#include <QIcon>

class MenuActions : public QObject {
public:
    using Run = std::function<void(int menuCode)>;
    using IconOf = std::function<QIcon(int number)>;
    MenuActions(QObject* parent, Run run, IconOf iconOf);

    // position: the entry's number in its menu, 0 for none. Separators are actions of their own.
    QAction* action(const MenuEntry& entry, int position = 0);
    QAction* find(int menuCode) const { return m_actions.value(menuCode); }
    void clear();

    // One level of a menu with its numbers, ready for QMenu::addActions.
    QList<QAction*> level(const std::vector<MenuEntry>& entries, bool numbered);

private:
    void fill(QAction& action, const MenuEntry& entry) const;

    Run m_run;
    IconOf m_iconOf;
    QHash<int, QAction*> m_actions;
    QList<QAction*> m_separators;
};

QKeySequence storedKey(QString text);    // menu rows write "PgDn", which Qt doesn't know
QFont menuFont(const MenuEntry& entry);  // sizes and names that the entry leaves open are those of the program

// The buttons above a grid and of the quick sale name their key: "Ctrl+F فاکتور", left to right "Invoice [Ctrl+F]".
QString keyButtonText(const MenuEntry& entry);
QFont keyButtonFont();  // options HotKeyFont, HotKeySize, HotKeyStyle
