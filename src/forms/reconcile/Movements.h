// Movements in a bank's sheet, which has other rows, too: a head, titles and totals. Movements are recognised by their
// days and amounts, since titles and order differ from bank to bank.
#pragma once

#include "toolkit/table/GridTable.h"

// Places of the sheet's columns, and the columns of the bank's grid that take them.
struct SheetColumns {
    struct Target {
        int inSheet;
        const TZyColumn* column;
    };
    std::vector<Target> days, amounts;  // as far as the layout has them
};

struct SheetRows {
    std::vector<int> movements;
    QStringList others;  // texts of rows that are no movements; rows with an amount first
};
SheetRows movementsAmong(const std::vector<int>& rows, const GridTable& sheet, const SheetColumns& columns);
