// Several who work on one book agree on moments when none of them is inside a window: only then can it be checked.
#pragma once

#include <QFile>

#include <functional>

class Quiet {
public:
    explicit Quiet(const QString& folder);  // of the book; empty: he is always alone

    void ifAlone(const std::function<void()>& look);    // now and then waits for the others, else passes
    void whenAlone(const std::function<void()>& look);  // waits for them

private:
    void keep(int operation);

    QFile m_sign;  // shared by all who work, and locked by the one who looks
    int m_passed = 0;
};
