// Answers modal windows while the tested code waits in them: each step gets the next window that asks and types into
// it. A window that nobody expects is closed, and the test fails.
#pragma once

#include <QTimer>

#include <deque>
#include <functional>

class ModalAnswers {
public:
    ModalAnswers();
    ~ModalAnswers();  // steps that no window took fail the test

    using Step = std::function<void(QWidget& window)>;
    ModalAnswers& then(const char* name, Step step);

private:
    void look();

    struct Named {
        const char* name;
        Step step;
    };
    std::deque<Named> m_steps;
    QList<QWidget*> m_answered;  // whose step is running
    QTimer m_timer;
};
