// The opening of a new fiscal year, worked out from the open books as if their year-end entries were made: stock at
// its cost, the balances, and each open cheque as a line of its own. The open books are only read.
#pragma once

#include <QStringList>

struct NextYear;

struct CarryRules {
    QString stockAccount, resultAccount;
    QStringList closed;           // beginnings of the accounts that start at 0; what they hold goes into the result
    QString closingAccount = {};  // vouchers that were typed against it close the year

    // One that starts at 0 in the same group: beside the stock's account that of the closing stock.
    bool startsAtZeroBeside(const QString& known, const QString& account) const;
};

// False: the user was told of vouchers out of balance, or of documents that still wait for theirs. An opening made of
// them would be wrong, too.
bool areBooksFinished();

// Replaces what an earlier call wrote and nothing else, in one transaction. An account or an item whose opening was
// typed in the new year keeps that in place of the old year's; the counter-account shows the difference.
void carryOpening(const NextYear& next, const CarryRules& rules);
