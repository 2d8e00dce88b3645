// Last results of formulas, error cells and merged areas of an old workbook (.xls). The library that reads the other
// cells leaves these empty.
#pragma once

#include "sheets/SheetReader.h"

#include <QByteArray>

class SheetCells;

void readStoredResults(const QByteArray& file, int sheetNumber, SheetCells& cells,  // sheets count from 1
                       MergedText merged = MergedText::Once);
