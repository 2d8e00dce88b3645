// The records of a statement as the rows of a grid. Columns are bound to fields once a load.
#pragma once

#include "session/Services.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/GridTable.h"

bool isStored(const TZyColumn& column);  // the column's values come from the field of its name
QStringList storedFields(const GridTable& grid);

class RecordTexts;

// Writes records into the stored columns of a grid.
class RecordWriter {
public:
    RecordWriter(GridTable& grid, const TZyQuery& query);  // a field that the query lacks is an error
    void write(int record, int row);                       // records count from 0
    void showAll(int firstRow);                            // all records, and no rows behind these

private:
    GridTable& m_grid;
    std::shared_ptr<RecordTexts> m_texts;
    int m_tick;
};

void stepLoad(int record);  // Esc ends it, as it ends the reading before

// A gauge, for loads that take longer than a moment.
template <class Write>
void forEachRecord(int count, Write write) {
    constexpr int stride = 20'000;
    std::optional<WaitBoxGuard> waiting;
    if (count > stride) waiting.emplace(count);
    for (int record = 0; record < count; ++record) {
        if (waiting && record % stride == 0) stepLoad(record);
        write(record);
    }
}
