// The window of the catalog's optimiser: the start forms, a bar and a log. Once the main catalog is replaced, the
// program must end, since its windows and menus were made from the old catalog.
#pragma once

#include "dialogs/DialogFrame.h"

class QLineEdit;
class QListWidget;
class QProgressBar;

class TZyOptimize : public DialogFrame {
public:
    TZyOptimize();
    bool ShowForm();  // modal, for a supervisor; true: the catalog was replaced

private:
    std::function<void()> guarded(void (TZyOptimize::*action)());
    void start();
    void attachCopy();
    void bringBack();
    void finish(const QString& done, const QString& keptFile);
    void log(const QString& line);
    void showProgress(int percent);

    QLineEdit* edtSelectOpt;
    QProgressBar* m_bar;
    QListWidget* Memo1;
};
