// A bank's sheet has more rows than movements: a head above its titles, the titles themselves, totals. Which they are
// is told by the days and the amounts, since titles and order differ from bank to bank.
#pragma once

#include "toolkit/table/GridTable.h"

// Where the sheet's columns stand, and the columns of the bank's grid that take them.
struct SheetColumns {
    struct Target {
        int inSheet;
        const TZyColumn* column;
    };
    std::vector<Target> days, amounts;  // as far as the layout has them
};

struct SheetRows {
    std::vector<int> movements;
    QStringList others;  // the texts of each row that is none; first those with an amount
};
SheetRows movementsAmong(const std::vector<int>& rows, const GridTable& sheet, const SheetColumns& columns);
