// Backs the open company up into a folder that the user chooses, tests the backup and notes its day. Stays open when
// something went wrong. The folder of the option "FormBackup" is the only one for users who aren't supervisors.
#pragma once

#include <QDialog>

class FolderChooser;
class QLabel;
class QPushButton;

class BackupWindow : public QDialog {
public:
    explicit BackupWindow(QWidget* parent = nullptr);

    bool quiet = false;  // no message after a success
    FolderChooser* folders() const { return m_folders; }
    void backUp();

protected:
    void done(int result) override;

private:
    void setStatus(const QString& text);

    FolderChooser* m_folders;
    QLabel* m_status;
    QPushButton* m_ok;
};
