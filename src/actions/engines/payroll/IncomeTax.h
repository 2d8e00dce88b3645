// Income tax by the brackets of the active year. An income that no bracket holds is not taxed.
#pragma once

#include "toolkit/table/GridTable.h"

struct TaxRule {
    bool ownBracketOnly = false;  // the lower brackets add nothing, and the bracket's first unit is free
};

// "income column,tax column[,table of brackets]", columns as Column::byName finds them.
void computeIncomeTax(GridTable& table, int lastRow, const QString& parameters, const TaxRule& rule);
