// What the last statement before a period left open, with what the books have had since.
#pragma once

#include "forms/reconcile/KeptRows.h"
#include "forms/reconcile/ReconcileCall.h"

using OpenItemList = std::vector<OpenItem>;

struct EarlierStatement {
    QString lastDay = {}, readUntil = {};    // "" without one
    Amount balance = {};                     // of our books, as far as they were read or are among the items
    std::array<OpenItemList, 2> items = {};  // by side
};

// `lostBefore`: what the bank had for lines of ours that are gone (LostLines).
EarlierStatement earlierStatement(const AccountPeriod& period, Amount lostBefore);
