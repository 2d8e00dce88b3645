// One command run against a user who answers every question with hostile text, and what must hold afterwards: it has
// ended in time, with at most one error, no text has become part of a statement, and nothing is left open or shut.
#pragma once

#include "../Listener.h"
#include "actions/Script.h"

class FormFrame;

inline const QString hostileText = QStringLiteral("x'; Delete From Documents --");

class Trial : WaitBoxes {
public:
    Trial(Listener& listener, const QString& description);  // which is printed should the program crash or hang
    ~Trial() override;

    QStringList run(CommandWindow& window, const Step& step);  // what went wrong

    static bool isRunning();
    static void answer(QWidget& dialog);  // hostile text into each of its fields, then Enter
    static QStringList heldInBooks();     // locks and tickets: there are none once all windows are closed

private:
    void open(int maximum) override { m_waitsFor = maximum; }
    void step(int value, const QString&) override;
    void close() override { m_waitsFor.reset(); }

    void inspect(const QString& batch);
    void checkErrors();
    void checkState();
    void checkWindow(FormFrame& window);

    Listener& m_listener;
    WaitBoxes* m_waitBoxes;
    std::optional<int> m_waitsFor;
    QStringList m_faults;
};
