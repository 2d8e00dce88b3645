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
    void setFolder(const QString& folder);  // does nothing if the folder doesn't exist

    // Begins with the folder of the last time. If it lies on a disk that isn't connected, the window says so, and goes
    // there as soon as the disk is, unless the user has chosen another folder.
    void recall(const QString& folder);
    bool isRecalledMissing() const;  // true also if the user has opened another folder meanwhile
    QString missing() const;         // the recalled folder, if its disk isn't connected and no other was opened
    QString folderToKeep() const;    // for the next time

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void fillDrives();
    void openCurrent();

    QString m_folder, m_recalled;
    bool m_isChosen = false;  // the folder on show was opened since recall()
    QComboBox* m_drives;
    QLabel* m_path;
    QLabel* m_notice;
    QListWidget* m_folders;
};
