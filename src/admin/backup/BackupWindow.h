// Window that backs the open company up into a chosen folder and tests the backup. If the option "FormBackup" names a
// folder, only supervisors may choose another. With a server in the network the folder lies on the server's disk, so it
// is typed.
#pragma once

#include "dialogs/DialogFrame.h"

class FolderChooser;
class QLabel;
class QLineEdit;

class BackupWindow : public DialogFrame {
public:
    explicit BackupWindow(QWidget* parent = nullptr);

    bool quiet = false;  // true: no message after a success
    FolderChooser* folders() const { return m_folders; }
    void backUp();
    bool isSound() const { return m_isSound; }  // false: the last backup failed its test, or the user broke that off

protected:
    void done(int result) override;

private:
    void setStatus(const QString& text);
    bool mayUseFolder(const QString& folder);

    bool m_isSound = true;
    FolderChooser* m_folders;
    QLineEdit* m_onServer = nullptr;
    QLabel* m_status;
};
