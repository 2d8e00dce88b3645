// What a bank calls withdrawals and deposits. Read by its place alone, a column of deposits would be withdrawals.
#pragma once

#include <QStringList>

class GridTable;

// `columns`: for each column of the sheet that of the grid, 0 for none. If these cells are the titles of both sides,
// those two get theirs, and so does the only one that speaks of a date. False: they aren't.
bool takeSides(const GridTable& grid, const QStringList& titles, QList<int>& columns);
