// Keys that were typed while the program was too busy for them. Once it waits for the user again they go, in their
// order, to the window that then has the keyboard. What is typed in the meantime stands in line behind them. A message
// box gets none: they were typed before anybody could read it.
#pragma once

#include <QElapsedTimer>
#include <QObject>

#include <deque>
#include <memory>

class TypedAhead : public QObject {
public:
    static TypedAhead& keys();
    static bool isKey(const QEvent& event);

    void keep(const QEvent& event);
    // Drops the kept keys and tells the user, since the window that they were meant for won't come. The second Esc of
    // an impatient user is dropped, too, or it would close another window.
    void drop();
    static void tellGone();

    static inline int focusPatienceMs = 3000;

private:
    TypedAhead();
    bool eventFilter(QObject* receiver, QEvent* event) override;
    bool isSpentEscape(const QEvent& event);
    void handOn();
    void letGo();

    std::deque<std::unique_ptr<QEvent>> m_events;
    QElapsedTimer m_withoutWindow, m_escape;
    bool m_isDue = false, m_givesUp = false;
};
