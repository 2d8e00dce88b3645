// Writes grids as real workbooks (.xlsx): numbers are numbers, dates and codes stay texts, and the sheet runs in the
// direction of the program.
#pragma once

#include <QList>
#include <QString>

#include <optional>

class GridTable;
class TZyColumn;

struct SheetPart {  // one sheet: these columns of the grid, from one of its rows to another; row 0 holds the titles
    QString name;
    QList<int> columns;
    int firstRow = 0, lastRow = 0;
};

// The file appears when it is complete. Errors are those of storage.
void writeWorkbook(const QString& file, const GridTable& grid, const QList<SheetPart>& sheets);

// The number in a cell, unless the column holds texts or codes, or a spreadsheet couldn't keep all its digits.
std::optional<double> exactNumber(const TZyColumn& column, const QString& text);
