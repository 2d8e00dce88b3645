// Open items of the last statement before a period, with the changes of our books since then.
#pragma once

#include "forms/reconcile/KeptRows.h"
#include "forms/reconcile/ReconcileCall.h"

using OpenItemList = std::vector<OpenItem>;

struct EarlierStatement {
    QString lastDay = {}, readUntil = {};    // "" without an earlier statement
    Amount balance = {};                     // balance of our books, as far as it was read or is in the items
    std::array<OpenItemList, 2> items = {};  // open items of our books and of the bank
};

// `lostBefore`: amounts that the bank had for lines of our books that are gone (LostLines).
EarlierStatement earlierStatement(const AccountPeriod& period, Amount lostBefore);
