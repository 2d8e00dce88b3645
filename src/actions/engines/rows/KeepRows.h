// Keeps the rows that pass a test, in one pass and in their order, with their colours and flags.
#pragma once

#include "toolkit/table/GridTable.h"

// The test sees every row at its old number. A grid always has a row to type in: when none is kept it gets an empty
// one. Answers how many rows went.
int keepRows(GridTable& table, const std::function<bool(int row)>& keeps);

// Computations mark rows in the column Tag and then drop those of one mark. A table without that column loses none.
int dropTagged(GridTable& table, QStringView mark);

// One or two columns compared with values, as words.
struct RowMatch {
    QString column, value, secondColumn, secondValue;
    QString join;          // "and" or "or" in any case; with a second column any other word matches no row
    bool differs = false;  // a cell matches when it doesn't hold the value
};
int dropMatching(GridTable& table, const RowMatch& match);
