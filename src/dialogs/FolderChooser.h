// Chooses a folder of this machine: a drive or the user's own folder above, the folders in it below. Enter opens a
// folder, Backspace goes back up.
#pragma once

#include <QWidget>

class QComboBox;
class QLabel;
class QListWidget;

class FolderChooser : public QWidget {
public:
    explicit FolderChooser(QWidget* parent = nullptr);

    QString folder() const;
    void setFolder(const QString& folder);  // one that doesn't exist leaves the present one

    // For the folder that was chosen last time. It may lie on a disk that isn't there just now: then the window says
    // so, and takes it as soon as it is there, unless the user goes to another.
    void recall(const QString& folder);
    QString missing() const;       // the recalled one while it isn't there
    QString folderToKeep() const;  // for the next time

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void fillDrives();
    void openCurrent();

    QString m_folder, m_recalled, m_inItsPlace;
    QComboBox* m_drives;
    QLabel* m_path;
    QLabel* m_notice;
    QListWidget* m_folders;
};
