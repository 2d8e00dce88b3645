// The last results of the formulas in a workbook of the older kind (.xls), and its error cells. The library that reads
// its other cells leaves these empty.
#pragma once

#include <QByteArray>

class SheetCells;

void readStoredResults(const QByteArray& file, int sheetNumber, SheetCells& cells);  // sheets count from 1
