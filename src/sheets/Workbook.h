// Writes grids as real workbooks (.xlsx): numbers are numbers, dates and codes stay texts, and the sheet runs in the
// direction of the program.
#pragma once

#include <QList>
#include <QString>

class GridTable;

struct SheetPart {  // one sheet: these columns of the grid, from one of its rows to another; row 0 holds the titles
    QString name;
    QList<int> columns;
    int firstRow = 0, lastRow = 0;
};

// The file appears when it is complete. Errors are those of storage.
void writeWorkbook(const QString& file, const GridTable& grid, const QList<SheetPart>& sheets);
