// What was matched by hand, in the statement on show and in earlier ones of its account.
#pragma once

#include "forms/reconcile/KeptRows.h"
#include "forms/reconcile/ReconcileCall.h"

// By hand, in an earlier statement; its partner may be there alone. Not where somebody has typed another mark since.
bool isMatchedBefore(const ReconcileCall& call, GridTable& rows, int row);

Amount amountIn(GridTable& rows, int row);  // what it moved at the bank; either grid tells

// Of our lines that an earlier statement had matched by hand, among the days of this one, and that aren't there any
// more. What the bank had for them is open again: in its rows of these days, else in what our books have changed since.
struct LostLines {
    QList<Amount> inTheseDays = {};
    Amount before = {};
};
LostLines lostLines(const AccountPeriod& period, GridTable& ledger);

// Also those of the same statement, when it was done before. Answers the amounts of its rows that aren't there any
// more.
QList<Amount> takeMarksByHand(ReconcileCall& call, KeptSide side, GridTable& rows, const QList<Amount>& open = {});

// A row that was corrected since leaves what it was matched with open.
void reopenPartners(ReconcileCall& call, const QList<Amount>& ours, QList<Amount> theirs);

// The marked rows that are none of an earlier statement's, or no longer, since their partner there is gone.
std::vector<int> ownRowsMarkedByHand(const ReconcileCall& call, GridTable& rows, GridTable& others);
