/*
 * Opens a menu by its object id; showMenuOf closes the docked form, so dock comes after it.
 */
#include "shell/window/BlankPage.h"

#include "shell/window/MainWindow.h"

BlankPage::BlankPage(MainWindow& window) : FormWindow(&window), m_window(window) {
    hide();
}

QString BlankPage::showForm(int objectId, const QString&, const QString&) {
    m_window.showMenuOf(objectId);
    m_window.dock(this);
    return {};
}
