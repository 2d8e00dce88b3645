// Tabs over the columns of a wide grid. A group of columns whose caption holds "**" is a tab, too; its default names
// the fields that the tab shows. The first column stays on every tab.
#pragma once

class QTabBar;
class TFormInfo;
class TZyStringGrid;

// Null without such groups. The first tab is applied.
QTabBar* makeColumnTabs(const TFormInfo& form, TZyStringGrid& grid);
