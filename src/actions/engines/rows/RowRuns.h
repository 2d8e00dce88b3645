// Runs of neighbouring rows with equal keys, and new rows between the old ones. Both take one pass, whatever the size.
#pragma once

#include "actions/engines/rows/Column.h"

struct RowRun {
    int first = 0, last = 0;
    int size() const { return last - first + 1; }
};

// Of the rows 1 to lastRow, from the top; cells compare trimmed. Equal keys that lie apart are two runs.
std::vector<RowRun> rowRuns(const std::vector<Column>& keys, int lastRow);
Amount sumOfRun(const Column& column, RowRun run);

// New rows wait at the table's end, so that the old ones keep their numbers until place() puts all where they belong.
class NewRows {
public:
    NewRows(GridTable& table, const GridTable& defaults);  // `defaults`: a table with the same columns, for new rows

    // Answers the number under which the new row is filled. `row` is an old one, or one more for the end; several
    // before one row stand in the order in which they were asked for.
    int before(int row);
    void place();

private:
    GridTable& m_table;
    const GridTable& m_defaults;
    int m_oldCount;
    std::vector<std::pair<int, int>> m_waiting;  // the old row, and the new one that goes before it
};
