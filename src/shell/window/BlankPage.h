// A definition that is only a menu (Type 2): replaces the main window's menus and shows nothing else.
#pragma once

#include "forms/FormWindow.h"

class MainWindow;

class BlankPage : public FormWindow {
public:
    explicit BlankPage(MainWindow& window);

    QString showForm(int objectId, const QString& option1, const QString& option2) override;
    QString actionForm(const QString& action, const QString& p1, const QString& p2, const QString& p3);

private:
    MainWindow& m_window;
};
