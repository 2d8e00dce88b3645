// Rows that were matched by hand, in the statement on show and in earlier statements of its account.
#pragma once

#include "forms/reconcile/KeptRows.h"
#include "forms/reconcile/ReconcileCall.h"

// True: the row was matched by hand in an earlier statement, where its partner may stand, and nobody has typed another
// mark since.
bool isMatchedBefore(const ReconcileCall& call, GridTable& rows, int row);

// True: the statement was kept before, and none of the bank's rows were read for it.
bool wasOnPaper(const AccountPeriod& period);

Amount amountIn(GridTable& rows, int row);  // deposit less withdrawal, in either grid

// Amounts of lost lines: lines of our books that an earlier statement had matched by hand, on days of this statement,
// and that are gone since. The bank's part is open again: as a bank row of these days, else as a change of our books
// before them.
struct LostLines {
    QList<Amount> inTheseDays = {};
    Amount before = {};
};
LostLines lostLines(const ReconcileCall& call);

// Brings marks by hand back, from earlier statements and from this statement, if it was done before. Returns the
// amounts of this statement's marked rows that are gone.
QList<Amount> takeMarksByHand(ReconcileCall& call, KeptSide side, GridTable& rows, const QList<Amount>& open = {});

// Opens the partners of matched rows that are gone or were corrected since. Those on the bank's paper stand nowhere.
void reopenPartners(ReconcileCall& call, const QList<Amount>& ours, QList<Amount> theirs);

// Rows that were matched by hand in this statement, not in an earlier one.
std::vector<int> ownRowsMarkedByHand(const ReconcileCall& call, GridTable& rows, GridTable& others);
