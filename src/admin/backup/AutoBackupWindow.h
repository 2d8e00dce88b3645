// Window for the folder and interval of automatic backups. A separate tool makes these backups, and reads both settings
// when the computer starts.
#pragma once

#include "dialogs/DialogFrame.h"

class FolderChooser;
class QSpinBox;

class AutoBackupWindow : public DialogFrame {
public:
    explicit AutoBackupWindow(QWidget* parent = nullptr);

    FolderChooser* folders() const { return m_folders; }
    QSpinBox* minutes() const { return m_minutes; }

protected:
    void done(int result) override;

private:
    FolderChooser* m_folders;
    QSpinBox* m_minutes;
};
