// Backs the open company up into a folder that the user chooses, tests the backup and notes its day. The window stays
// open after a failure. If the option "FormBackup" names a folder, only supervisors may choose another. If the books
// lie on a server, the folder is on the server, too, and can only be typed.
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

protected:
    void done(int result) override;

private:
    void setStatus(const QString& text);
    bool mayUseFolder(const QString& folder);

    FolderChooser* m_folders;
    QLineEdit* m_onServer = nullptr;
    QLabel* m_status;
};
