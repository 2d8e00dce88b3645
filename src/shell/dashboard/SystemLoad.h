// How busy this machine is, sampled once a second while it is on show: processors, memory, the program's disk.
#pragma once

#include <QTimer>
#include <QWidget>

class QLabel;
class QProgressBar;

class SystemLoad : public QWidget {
public:
    explicit SystemLoad(QWidget* parent = nullptr);

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

private:
    void RefreshInfo();
    void openTaskManager();

    QLabel* m_processes;
    QProgressBar* m_processor;
    QProgressBar* m_memory;
    QProgressBar* m_disk;
    QTimer m_tick;
    qint64 m_busy = 0, m_all = 0;  // processor time at the sample before
};
