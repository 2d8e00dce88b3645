// Writes grids as real workbooks (.xlsx): numbers are numbers, dates and codes stay texts, and the sheet runs in the
// direction of the program.
#pragma once

#include <QList>
#include <QString>

#include <optional>

class GridTable;
class TZyColumn;

struct SheetPart {  // a part of the grid that becomes one sheet; the grid's row 0 holds the titles
    QString name;
    QList<int> columns;
    int firstRow = 0, lastRow = 0;
};

// The file appears when it is complete. Errors are those of storage.
void writeWorkbook(const QString& file, const GridTable& grid, const QList<SheetPart>& sheets);

// Other programs take a column for one kind. Where a cell holds a code, such as 007, 12/3 or a card's 16 digits, none
// of the column's is a number; among amounts only those are texts that would lose digits.
bool holdsNumbers(const GridTable& grid, int column);
std::optional<double> exactNumber(const TZyColumn& column, const QString& text);
