// The last results of the formulas in a workbook of the older kind (.xls), its error cells, and what is merged. The
// library that reads its other cells leaves these empty.
#pragma once

#include "sheets/SheetReader.h"

#include <QByteArray>

class SheetCells;

void readStoredResults(const QByteArray& file, int sheetNumber, SheetCells& cells,  // sheets count from 1
                       MergedText merged = MergedText::Once);
