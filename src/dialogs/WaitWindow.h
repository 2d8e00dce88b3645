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

    void openNotice(const QString& text, const QString& caption);  // without a gauge; stays until it is closed
    void setLevel(int level) { m_level = level; }                  // so many boxes above the lowest

    void startRows(int count) override;
    void stepRows(int row) override;

    int value() const { return m_value; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void present();
    void place();
    void paintIfDue();
    void drawGauge(QPainter& painter, const QRectF& track, int value, int maximum) const;

    int m_value = 0, m_maximum = 0, m_row = 0, m_rows = 0, m_level = 0;
    bool m_hasGauge = true;
    QString m_caption, m_text;
    QElapsedTimer m_painted;
};
