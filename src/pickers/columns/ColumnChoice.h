// Which columns of a grid the dialogs offer.
#pragma once

#include <QList>

class GridTable;
class TZyColumn;

QList<TZyColumn*> dataColumns(GridTable& grid);  // without the row's state and columns that only the filter has
// Columns that spreadsheets hold. Hidden columns without a title are the program's own, such as the cost of goods that
// a customer brings back, and those that an option switches off are other shops'.
QList<TZyColumn*> sheetColumns(GridTable& grid);
QList<TZyColumn*> usableColumns(GridTable& grid);  // to search, sort and group by: shown, no tick, not tagged "Fix"
// The fields with the priorities 1 to 20 in that order, joined by ","; equal ones as the columns stand.
QString sortFields(const GridTable& grid);
