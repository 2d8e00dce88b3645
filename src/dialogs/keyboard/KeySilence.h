// Tells when no key has come for a while. A program that was busy meanwhile first looks at those that wait for it.
#pragma once

#include <QTimer>

#include <functional>

class KeySilence {
public:
    explicit KeySilence(const std::function<void()>& isOver) {
        m_timer.setSingleShot(true);
        m_timer.callOnTimeout([this, isOver] {
            if (std::exchange(m_isLastLook, true))
                isOver();
            else
                m_timer.start(lastLookMs);
        });
    }

    void start(int milliseconds) {  // at each key
        m_isLastLook = milliseconds == 0;
        m_timer.start(milliseconds);
    }
    void stop() { m_timer.stop(); }

private:
    static constexpr int lastLookMs = 30;

    QTimer m_timer;
    bool m_isLastLook = false;
};
