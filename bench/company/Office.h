// The whole program on a copy of a book that makedata made, and a stopwatch for work in its windows. Times are those of
// the processor: waiting for the disk or for other programs doesn't count.
#pragma once

#include "support/Marks.h"
#include "support/WholeProgram.h"
#include "toolkit/values/Texts.h"

#include <QElapsedTimer>

#include <functional>

class FormFrame;

// Voucher lines. Both have the same goods; in a trial they are one book.
inline const int smallBook = 10'000, largeBook = scaled(1'000'000);

// The best of all laps, which is the one that nothing disturbed. The first one and the time by the clock are only
// printed: they are worth something on a quiet machine alone.
class Stopwatch {
public:
    void start();
    void stop();  // once all that is due has been painted
    void time(const std::function<void()>& work);
    double milliseconds() const { return m_best; }
    double first() const { return m_first; }
    double byTheClock() const { return m_bestByTheClock; }

private:
    double m_start = 0, m_first = 0, m_best = 1e9, m_bestByTheClock = 1e9;
    QElapsedTimer m_clock;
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

void timeBareSum(Stopwatch& bare);  // of each account's lines: what lists are measured against

// Prints both times and answers the first against the second.
double compared(const std::string& what, const Stopwatch& time, const Stopwatch& base);

// A figure of work that went wrong is worth nothing: these end the program.
void require(bool holds, const QString& otherwise);
FormFrame& formIn(QWidget& window);

void enter(const QString& text);  // types it, and Enter
