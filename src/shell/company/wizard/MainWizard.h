// The company wizard: page by page to the register of companies and years, the levels of the codes, and the backup.
#pragma once

#include "forms/FormWindow.h"

class MainWindow;

class MainWizardForm : public FormWindow {
public:
    explicit MainWizardForm(MainWindow& window) : m_window(window) {}

    // The first option names a page to show alone: "AddCompany", "AddYear", or X with a definition "MwX" for its right.
    QString showForm(int objectId, const QString& page, const QString&) override;

private:
    MainWindow& m_window;
};
