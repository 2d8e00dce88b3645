// Tabs over the columns of a wide grid. A group of columns whose caption holds "**" is a tab, too; its default names
// the fields that the tab shows. The first column stays on every tab.
#pragma once

class QWidget;
class TFormInfo;

QWidget* makeColumnTabs(const TFormInfo& form, QWidget* parent);  // null without such groups; the first tab is applied
