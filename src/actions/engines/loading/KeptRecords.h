// The rows of a data-entry window are records, and what tells which stands in hidden columns that no sheet has. A row
// that comes back from a sheet goes on with the record that it left as; a save would store it a second time otherwise.
#pragma once

#include "toolkit/table/GridTable.h"

class KeptRecords {
public:
    explicit KeptRecords(GridTable& grid);

    // Where the user can't type what a row is about, the sheet brings no new rows either. He reads which were left out.
    void giveBack() const;

private:
    using Columns = QList<int>;
    struct Record {
        QStringList keys;  // one for each of m_tellTale
        QStringList kept;  // a value for each of m_kept
    };
    QString keyOf(const Columns& columns, int row) const;
    void leaveOut(QList<int> rows) const;

    GridTable& m_grid;
    Columns m_kept, m_names;
    QList<Columns> m_tellTale;  // by what a row knows its record: first by all of it, in the end by its name alone
    QList<Record> m_records;
    bool m_namesAreFixed = false;
};
