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

    QString folder() const { return m_folder; }
    void setFolder(const QString& folder);  // one that doesn't exist leaves the present one

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void fillDrives();
    void openCurrent();

    QString m_folder;
    QComboBox* m_drives;
    QLabel* m_path;
    QListWidget* m_folders;
};
