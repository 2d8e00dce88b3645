// Progress of a long operation: a thin bar and "312 از 500". Shown at once, also while the caller keeps the thread
// busy; closes itself when the value equals the maximum.
#pragma once

#include "session/Services.h"

#include <QElapsedTimer>
#include <QWidget>

class WaitWindow : public QWidget, public WaitBoxes {
public:
    explicit WaitWindow(QWidget* parent = nullptr);

    void open(int maximum) override;
    void step(int value, const QString& caption) override;
    void close() override;

    int value() const { return m_value; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void place();

    int m_value = 0, m_maximum = 0;
    QString m_caption;
    QElapsedTimer m_painted;
};
