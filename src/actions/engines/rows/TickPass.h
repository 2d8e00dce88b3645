// Stored scripts run commands once for each ticked row that serve all of them at once. Such a command notes here which
// rows it had, so that one key press serves each of them once, and begins nothing behind a failure.
#pragma once

#include <QSet>

class GridTable;

struct TickPass {
    explicit TickPass(const GridTable& rows);
    ~TickPass();
    Q_DISABLE_COPY_MOVE(TickPass)

    static TickPass* over(const GridTable& rows);  // the outermost; null when none runs

    QSet<int> served;  // ids of rows
    bool hasEnded = false;

private:
    const GridTable& m_rows;
    TickPass* const m_outer;
};
