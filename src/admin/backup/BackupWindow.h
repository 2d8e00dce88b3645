// Backs the open company up into a folder that the user chooses, tests the backup and notes its day. Stays open when
// something went wrong. The folder of the option "FormBackup" is the only one for users who aren't supervisors. Where
// the books lie on a server, the folder is one of that machine, which can only be typed.
#pragma once

#include "dialogs/DialogFrame.h"

class FolderChooser;
class QLabel;
class QLineEdit;

class BackupWindow : public DialogFrame {
public:
    explicit BackupWindow(QWidget* parent = nullptr);

    bool quiet = false;  // no message after a success
    FolderChooser* folders() const { return m_folders; }
    void backUp();

protected:
    void done(int result) override;

private:
    void setStatus(const QString& text);
    bool mayUseFolder(const QString& folder);

    FolderChooser* m_folders;
    QLineEdit* m_onServer = nullptr;
    QLabel* m_status;
};
