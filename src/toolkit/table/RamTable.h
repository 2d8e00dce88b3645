// Rows of a grid kept in memory while lists are grouped, summed and rebuilt. Both name look-ups go by field name.
#pragma once

#include "toolkit/table/GridTable.h"

class TRamTable : public GridTable {
public:
    TRamTable(int columns = 0, int rows = 0);

    void Assign(const GridTable& source);  // copies columns and data rows, without colours
    void AppRow(int row, const GridTable& defaults);
    void copyTo(GridTable& grid) const;  // copies data rows with their colours

    TColor Color(int row) const { return rowState(row).Color; }
    void setColor(int row, TColor color) { setRowColor(row, color); }
};
