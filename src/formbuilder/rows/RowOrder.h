// The order of a table's rows by some of its columns. They are sorted by counting, one digit of one key at a time and
// only where they still tie: the time grows with their number and no faster.
#pragma once

#include "formbuilder/rows/GridSort.h"

struct OrderRule {
    Letters letters = Letters::Code;
    bool ascending = true;
};

// Every data row once; equal rows keep their order.
std::vector<int> rowOrder(const GridTable& table, const std::vector<int>& columns, const OrderRule& rule);
