// Lists of accounts read a balance with its sign and show it on one of two sides: below zero as a debit.
#pragma once

class GridTable;

struct BalanceRule {
    bool currenciesFirst = false;  // where the foreign currencies have columns, the own one is left as it is
};

void showBalanceSides(GridTable& grid, const BalanceRule& rule = {});  // nothing without a column SubjectBed
