/*
 * Hands actions from the journey's thread to the program's, one at a time: take() stores one and
 * blocks, rest() runs it once the event loop has nothing left to do. m_guard covers the waiting
 * action and the count of rounds.
 */
#include "Turns.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>

namespace {

constexpr int roundsToRest = 4;  // a posted key, what it posts, the layouts, the painting

void wakeProgram() {
    QAbstractEventDispatcher::instance(qApp->thread())->wakeUp();
}

}  // namespace

Turns::Turns(std::chrono::seconds patience) : m_patience(patience) {
    connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, this, &Turns::rest);
}

void Turns::run(const std::function<void()>& journey) {
    std::future<void> end = std::async(std::launch::async, [&] {
        // Also runs when the journey throws; otherwise exec() would never return.
        const auto leave = qScopeGuard([this] { take([] { QCoreApplication::exit(); }); });
        journey();
    });
    QCoreApplication::exec();
    end.get();
}

void Turns::take(std::function<void()> action) {
    std::future<void> done;
    {
        const std::lock_guard lock(m_guard);
        done = m_waiting.emplace(std::move(action)).get_future();
        m_rounds = 0;
    }
    wakeProgram();
    if (done.wait_for(m_patience) == std::future_status::timeout)
        qFatal("the program hangs after: %s", lastStep.c_str());
    done.get();
}

void Turns::rest() {
    std::unique_lock lock(m_guard);
    if (!m_waiting) return;
    // Each take() starts at 0, so the action runs the fifth time the loop is about to block.
    if (++m_rounds > roundsToRest) {
        std::packaged_task<void()> action = *std::exchange(m_waiting, std::nullopt);
        lock.unlock();
        action();
    }
    wakeProgram();
}
