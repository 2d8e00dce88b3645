// Lets a journey read from top to bottom although the program waits in one modal window inside the other: the journey
// has a thread of its own, and takes a turn in the program's thread whenever that has nothing left to do.
#pragma once

#include <QObject>

#include <functional>
#include <future>
#include <mutex>
#include <optional>

class Turns : public QObject {
public:
    explicit Turns(std::chrono::seconds patience = std::chrono::seconds(60));

    // Runs the program until the journey ends, then unwinds whatever is still open. Throws what the journey throws.
    void run(const std::function<void()>& journey);

    // The action must not open a window. A program that doesn't come to rest ends the process, naming `lastStep`.
    void take(std::function<void()> action);
    std::string lastStep;

private:
    void rest();

    const std::chrono::seconds m_patience;
    std::mutex m_guard;
    std::optional<std::packaged_task<void()>> m_waiting;
    int m_rounds = 0;
};
