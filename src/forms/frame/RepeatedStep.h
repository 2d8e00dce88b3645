// A step that a form repeats while its window is open and the user does nothing else in it.
#pragma once

#include "forms/frame/FormFrame.h"

#include <QTimer>

class RepeatedStep {
public:
    RepeatedStep(FormFrame& window, const std::function<bool()>& mayRun) {
        m_timer.callOnTimeout([this, &window, mayRun] {
            if (!window.isBusy() && mayRun()) window.runEvent(m_step);
        });
    }

    void start(const Step& step, int milliseconds) {
        m_step = step;
        milliseconds > 0 && !step.name.isEmpty() ? m_timer.start(milliseconds) : m_timer.stop();
    }
    void stop() { m_timer.stop(); }

private:
    Step m_step;
    QTimer m_timer;
};
