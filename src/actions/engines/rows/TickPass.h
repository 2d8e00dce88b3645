// Commands that serve all ticked rows at once, though stored scripts call them once for each ticked row. Such a command
// asks here whether it has still to run, so that a key press serves each row once, and ends with the first failure.
#pragma once

#include <QHash>

class GridTable;

struct TickPass {
    explicit TickPass(const GridTable& rows);
    ~TickPass();
    Q_DISABLE_COPY_MOVE(TickPass)

    static TickPass* over(const GridTable& rows);  // the outermost; null when none runs
    static bool wasServed(const GridTable& rows);  // false at the first question of a pass, and without one

    QHash<QString, QString> picked;  // by the parameters of their search: the first row's pick holds for all
    bool isForbidden = false;        // the user was told at the first row

private:
    const GridTable& m_rows;
    TickPass* const m_outer;
    bool m_isServed = false;
};
