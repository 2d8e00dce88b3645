// Rows whose place a sheet takes in a window. Where a save would take them out of the books, or they are stored nowhere
// yet, they go only if the user says so.
#pragma once

#include <QStringList>

#include <functional>

class GridTable;

class ReplacedRows {
public:
    // `staysStored`: such a row is in the books whatever the window shows.
    ReplacedRows(GridTable& grid, const std::function<bool(int row)>& staysStored);

    // But those whose code or name the sheet has: many lists come back from a spreadsheet.
    void keepBelowSheet() const;

private:
    struct Row {
        QStringList texts;  // by column
        bool isLocked = false;
    };
    void dropFound(QList<Row>& rows) const;

    GridTable& m_grid;
    QList<Row> m_rows;
};
