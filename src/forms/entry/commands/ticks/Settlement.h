// Which payments of an account's statement settle which invoices. A payment names its invoice in Tick; rows with the
// same Tick3 are settled together. Each invoice learns how and when it was paid, what is open (Tick2) and its state
// (Tick1); each payment what is left of it. Only the grid changes.
#pragma once

#include "toolkit/table/GridTable.h"

struct SettlementRule {
    bool oneGroupMarkPerInvoice = false;   // of an invoice's rows only the first keeps its Tick3
    bool sumsTicksWithoutInvoice = false;  // in the first row that has the tick
    bool onlyLastIsOverpaid = false;       // of a group's invoices; else the last one that is still open
};

void settleInvoices(GridTable& grid, const SettlementRule& rule);
