// The whole program on a copy of a book that makedata made, and a stopwatch for work in its windows. Times are those of
// the processor: waiting for the disk or for other programs doesn't count.
#pragma once

#include "support/WholeProgram.h"
#include "toolkit/values/Texts.h"

#include <functional>

class FormFrame;

inline constexpr int smallBook = 10'000, largeBook = 1'000'000;  // voucher lines; both have the same goods

// The best of all laps, which is the one that nothing disturbed.
class Stopwatch {
public:
    void start();
    void stop();  // once all that is due has been painted
    void time(const std::function<void()>& work);
    double milliseconds() const { return m_best; }

private:
    double m_start = 0, m_best = 1e9;
};

class Office {
public:
    explicit Office(int voucherLines, Stopwatch* opening = nullptr);  // times how the company opens
    explicit Office(const QString& installation) : m_program(installation) { m_program.openCompany(); }

    QString value(const QString& statement);  // its first cell
    QString customerWith(int lines);          // in a small book he is given lines of the others

private:
    WholeProgram m_program;
};

// Prints both times and answers the first against the second.
double compared(const std::string& what, const Stopwatch& time, const Stopwatch& base);

// A figure of work that went wrong is worth nothing: these end the program.
void require(bool holds, const QString& otherwise);
FormFrame& formIn(QWidget& window);

void enter(const QString& text);  // types it, and Enter
