// Waiting for long work behind a box with a moving bar and the time that has passed. Neither keys nor timers nor other
// windows are served meanwhile, so the work has the database to itself.
#pragma once

#include <QElapsedTimer>

#include <atomic>
#include <functional>

class QWidget;

// Runs the work on a thread of its own, behind a wait box. Exceptions of the work are thrown here, once the box is
// gone.
void waitForWork(const std::function<void()>& work);

// Runs a long command of a window. All windows are painted meanwhile, and keys and clicks reach none.
void waitWithWindows(const std::function<void()>& work);

// Like waitWithWindows(), but Esc gives up: the work reads `isGivenUp` between its steps. False: the user gave up.
bool waitOrGiveUp(const std::function<void(const std::atomic_bool& isGivenUp)>& work);

// While an object of this class lives, a wait box shows as soon as the user has waited two seconds for a statement that
// only reads, or for a server in the network. Esc ends the statement, which throws sqlserver::GivenUp, unless it
// changes something or this command has changed something before. A window that opens meanwhile needs an object of its
// own.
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
