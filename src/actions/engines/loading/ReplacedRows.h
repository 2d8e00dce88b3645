// Rows whose place a sheet takes in a window. Where a save would take them out of the books, or they are stored nowhere
// yet, they go only if the user says so.
#pragma once

#include <QSet>
#include <QStringList>

#include <functional>

class GridTable;

class ReplacedRows {
public:
    // `staysStored`: such a row is in the books whatever the window shows.
    ReplacedRows(GridTable& grid, const std::function<bool(int row)>& staysStored);

    // Rows whose code or name the sheet has don't count: many lists come back from a spreadsheet. Whoever changes codes
    // or names in the sheet's rows calls this before, too.
    void findInSheet();
    void keepBelowSheet();

private:
    struct Row {
        QStringList texts;  // by column
        bool isLocked = false;
    };

    GridTable& m_grid;
    QList<Row> m_rows;  // rows that the sheet doesn't have
    QSet<int> m_taken;  // ids of the sheet's rows that replace a row of the window
};
