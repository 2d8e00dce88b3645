// Keeps keys and clicks from the windows while one of them is in the midst of a command, and counts Esc. A box that
// opens meanwhile gets its input.
#pragma once

#include <QObject>

class QWidget;

class InputHold : public QObject {
public:
    // Timers that wait fire later: nothing of the program then runs besides what paints.
    enum class Timers { Run, Wait };
    // Wait: keys are handed on later (TypedAhead). WaitButEsc: so are they, but Esc ends the command. Dropped: keys are
    // lost, and at the end the user is told so, unless he pressed only Esc.
    enum class Keys { Dropped, Wait, WaitButEsc };
    explicit InputHold(Timers timers = Timers::Run, Keys keys = Keys::Dropped);
    ~InputHold() override;

    int escapes() const;  // presses of Esc since the outermost hold began
    bool isOutermost() const { return m_outermost; }
    bool holds() const;  // true: no box has opened above the hold's window
    static bool isAny();

    // Where Esc ends the command, one that was pressed until then waits like other keys: he didn't know of the wait.
    static inline quint64 typedAheadUntil = 0;

private:
    bool eventFilter(QObject* receiver, QEvent* event) override;

    QWidget* m_modal;
    bool m_outermost, m_timersWait;
    Keys m_keys;
};
