// A page of the main window with figures of trade. They are summed once the window takes keys, and anew when the user
// comes back to it.
#pragma once

#include <QTimer>
#include <QWidget>

class TradeFigures;

class TradePage : public QWidget {
public:
    void refresh();
    void refreshSoon() { m_refreshSoon.start(); }  // once, however many ask for it
    void dismiss();  // one of its own entries may be running, or a message about its figures be on show
    bool isComplete() const { return m_complete; }

protected:
    explicit TradePage(QWidget* parent);
    virtual void draw(const TradeFigures& figures) = 0;
    bool eventFilter(QObject* watched, QEvent* event) override;  // a click on what it watches refreshes, too

private:
    QTimer m_refreshSoon;
    bool m_complete = false, m_failed = false;
};
