// What a user has ticked and typed in a list, and what was sent from it, for when its rows are loaded again.
#pragma once

#include "toolkit/table/RamTable.h"

class UsersMarks {
public:
    explicit UsersMarks(const GridTable& rows);

    bool findRows() const { return m_findsRows; }  // false: some can't be told apart
    // Texts that were typed come back where the amounts are the same: else they may name the old ones.
    void writeTo(GridTable& rows) const;

private:
    TRamTable m_rows;
    QHash<QStringList, int> m_places;
    bool m_findsRows = true;
};

inline bool isAmount(const TZyColumn& column) {
    return column.ColumnType == EtCurency || column.FooterKind != fkNone;
}
