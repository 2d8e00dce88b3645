/*
 * Fills a menu level by level: the actions of a level stand in the order of its entries, so one
 * index finds both an action and its children.
 */
#include "formbuilder/layout/MenuWidgets.h"

void fillMenu(QMenu* menu, const std::vector<MenuEntry>& entries, MenuActions& actions) {
    const QList<QAction*> level = actions.level(entries, true);
    for (qsizetype i = 0; i < level.size(); ++i) {
        const std::vector<MenuEntry>& children = entries[size_t(i)].children;
        if (!children.empty()) {
            auto* below = new QMenu(menu);
            fillMenu(below, children, actions);
            level[i]->setMenu(below);
        }
        menu->addAction(level[i]);
    }
}
