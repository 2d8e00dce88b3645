// Rows of a window that takes only new ones: typed there, or refused by a save. They are stored nowhere else, so a
// sheet doesn't take their place unasked.
#pragma once

#include <QList>
#include <QStringList>

class GridTable;

class UnsavedRows {
public:
    explicit UnsavedRows(GridTable& grid);

    void keepBelowSheet() const;  // but those that the sheet has, too

private:
    QStringList textsOf(int row) const;

    GridTable& m_grid;
    QList<QStringList> m_rows;
};
