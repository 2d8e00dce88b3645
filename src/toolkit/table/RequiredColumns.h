#pragma once

class GridTable;
class TZyColumn;

bool mustBeFilled(const TZyColumn& column);  // required, and no tick, picture or button
// The first column whose required cell is empty in that row, or holds 0 as a number; null: the row is complete.
const TZyColumn* unfilledColumn(const GridTable& table, int row);
