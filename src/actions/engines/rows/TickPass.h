// Commands that serve all ticked rows at once, though stored scripts call them once for each ticked row. Such a command
// asks here whether it has still to run, so that a key press serves each row once, and ends with the first failure.
#pragma once

#include <QHash>

class GridTable;

struct TickPass {
    explicit TickPass(const GridTable& rows);
    ~TickPass();
    Q_DISABLE_COPY_MOVE(TickPass)

    static TickPass* over(const GridTable& rows);  // the outermost pass over these rows; null: none runs
    // Whether a command of the running pass has asked this before, and so has served all ticked rows already.
    static bool wasServed(const GridTable& rows);

    // What the user has picked for the first row, by the parameters of the search. It holds for all ticked rows.
    QHash<QString, QString> picked;
    bool isForbidden = false;  // the user was told at the first row

private:
    const GridTable& m_rows;
    TickPass* const m_outer;
    bool m_isServed = false;
};
