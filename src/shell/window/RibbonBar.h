// The main window's menu as pages of large buttons: one page for each top entry, its entries as icon above text, what
// lies below them as menus. A button in front opens the same as one menu.
#pragma once

#include "catalog/MenuActions.h"

#include <QWidget>

class QHBoxLayout;
class QLabel;
class QMenu;
class QTabBar;
class QToolButton;

class RibbonBar : public QWidget {
public:
    explicit RibbonBar(QWidget* parent = nullptr);

    void show(const std::vector<MenuEntry>& pages, MenuActions& actions);
    void clear();
    void setCompany(const QString& title);
    QTabBar* tabs() const { return m_tabs; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void showPage(int index);
    QToolButton* newButton(const MenuEntry& entry, MenuActions& actions);
    QWidget* newPage(const MenuEntry& page, MenuActions& actions);

    QToolButton* m_menuButton;
    QTabBar* m_tabs;
    QLabel* m_company;
    QHBoxLayout* m_row;
    QMenu* m_menu;
    QList<QWidget*> m_pages;
};
