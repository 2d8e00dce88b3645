// A definition that is only a menu (Type 2): replaces the main window's menus and shows nothing else.
#pragma once

#include "forms/FormWindow.h"

class MainWindow;

class BlankPage : public FormWindow {
public:
    explicit BlankPage(MainWindow& window);

    QString showForm(int objectId, const QString& option1, const QString& option2) override;

private:
    MainWindow& m_window;
};
