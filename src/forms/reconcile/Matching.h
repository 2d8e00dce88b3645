// Which rows of the ledger and of the bank's statement belong together. The column Tag of both holds the mark: empty
// for an open item, else the number that the partners share.
#pragma once

#include "actions/engines/rows/Column.h"

inline Column marksOf(GridTable& rows) {
    return Column::byField(rows, u"Tag");
}

// Marks a row as if the user had typed the mark. It then stays, whichever other row has the same day and amount.
void markByHand(GridTable& rows, int row, const QString& mark);
inline const QString keptMark = QStringLiteral("*");  // stands for a typed mark once the rows were read again

// The cells of the ledger's comparison columns, read from either grid. Numbers count by their value, since a bank
// writes "1,500" and nothing where the books have "1500" and "0". The column Repeated tells equal rows of one side
// apart: it is counted here, since neither the bank nor what was left open brings it. A row marked by hand equals no
// other row.
class MatchKeys {
public:
    MatchKeys(const GridTable& ledger, GridTable& rows);
    const QString& operator()(int row) const { return m_keys[size_t(row)]; }

private:
    std::vector<QString> m_keys;  // keys by row
};

struct MatchCount {
    int matched = 0;
    int sharing = 0;  // ledger rows that share a bank row with another one
};

// Each ledger row takes the next bank row with its key; when all are taken, it shares the first. A row without a
// partner keeps the mark that it has, so one that was typed by hand stays. Open rows turn red.
MatchCount matchRows(GridTable& ledger, GridTable& bank);

std::vector<int> openRows(GridTable& rows);
// Marked rows that equal no row of the other side, so that only a user can have matched them.
std::vector<int> rowsMarkedByHand(const GridTable& ledger, GridTable& rows, GridTable& others);
void forgetMarks(GridTable& rows);  // called when the other side's rows are gone
