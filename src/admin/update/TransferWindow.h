// Base of the windows that fetch and send updates: a list of files with their states, a gauge and a status line. While
// a job runs, the buttons rest and Esc cancels its transfer instead of closing the window.
#pragma once

#include "admin/update/UpdateService.h"
#include "dialogs/DialogFrame.h"

class QProgressBar;
class QTreeWidget;

struct UpdateFile {
    enum State { Listed, Checked, Done, Failed };

    UpdateKind kind = UpdateKind::Package;
    QString name = {};
    QString path = {};        // file on this computer; "": none yet
    QByteArray content = {};  // what the service has sent; empty for files from disk
    State state = Listed;
    QStringList staying = {};  // stored definitions that the package doesn't replace
};

class TransferWindow : public DialogFrame {
public:
    const std::vector<UpdateFile>& files() const { return m_files; }
    bool isBusy() const { return m_busy; }
    void addFromDisk(UpdateKind kind, const QStringList& paths);

    void reject() override;

protected:
    TransferWindow(const QString& iconName, const QString& heading);

    void addFile(const UpdateFile& file);
    void clearFiles();
    void pickFiles(UpdateKind kind, const QString& filter, const QString& folder = {});
    void setState(UpdateFile& file, UpdateFile::State state);
    void addFailure(UpdateFile& file, const std::exception& error);
    void setStatus(const QString& text);
    TransferProgress gauge();
    bool runJob(const std::function<void()>& job);  // false: the job threw, or another one is running
    static QString kindCaption(UpdateKind kind);

    std::vector<UpdateFile> m_files;

private:
    QTreeWidget* m_list;
    QProgressBar* m_gauge;
    QLabel* m_status;
    bool m_busy = false, m_cancelled = false;
};
