// Which columns of a grid the dialogs offer.
#pragma once

#include <QList>

class GridTable;
class TZyColumn;

QList<TZyColumn*> dataColumns(GridTable& grid);    // all but the row-state column and those of the filter alone
// Those that go into a spreadsheet and come from one. What is hidden and has no title is the program's own, such as the
// cost of what a customer brings back.
QList<TZyColumn*> sheetColumns(GridTable& grid);
QList<TZyColumn*> usableColumns(GridTable& grid);  // to search, sort and group by: shown, no tick, not tagged "Fix"
// The fields with the priorities 1 to 20 in that order, joined by ","; equal ones as the columns stand.
QString sortFields(const GridTable& grid);
