// Waiting for long work behind a box with a moving bar and the time that has passed. Neither keys nor timers nor other
// windows are served meanwhile, so the work has the database to itself.
#pragma once

#include <QElapsedTimer>

#include <atomic>
#include <functional>

class QWidget;

// On a thread of its own. What it throws is thrown here, once the box is gone.
void waitForWork(const std::function<void()>& work);

// The same for a long command of a window: all windows are painted meanwhile, and keys and clicks reach none.
void waitWithWindows(const std::function<void()>& work);

// And Esc gives up: the work looks at `isGivenUp` between its steps, and ends early. False: it was given up.
bool waitOrGiveUp(const std::function<void(const std::atomic_bool& isGivenUp)>& work);

// While one lives, the box shows as soon as the user has waited two seconds for statements that only read, or for any
// answer of a server in the network. Esc ends the reading ones, unless something was changed since it was made: they
// throw sqlserver::GivenUp. A window that opens meanwhile needs one of its own.
class EscEndsReading {
public:
    EscEndsReading();
    ~EscEndsReading();
    EscEndsReading(const EscEndsReading&) = delete;
    EscEndsReading& operator=(const EscEndsReading&) = delete;

    static inline int patienceMs = 2000;

private:
    static bool mayReadOn();

    static inline EscEndsReading* current = nullptr;

    const QWidget* const m_modal;
    const int m_changes;
    EscEndsReading* const m_outer;
    QElapsedTimer m_since;
};
