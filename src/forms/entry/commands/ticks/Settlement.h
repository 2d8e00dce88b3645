// Which payments of an account's statement settle which invoices. A payment names its invoice in Tick; rows with the
// same Tick3 are settled together. Each invoice learns how and when it was paid, what is open (Tick2) and its state
// (Tick1); each payment what is left of it. Only the grid changes.
#pragma once

#include "toolkit/table/GridTable.h"

struct SettlementRule {
    bool oneGroupMarkPerInvoice = false;   // only the first row of an invoice keeps its Tick3
    bool sumsTicksWithoutInvoice = false;  // if no invoice has a tick, its first row gets the sum
    bool onlyLastIsOverpaid = false;       // a group's last invoice takes the overpayment; false: the last open one
};

void settleInvoices(GridTable& grid, const SettlementRule& rule);
