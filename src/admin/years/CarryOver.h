// The opening of a new fiscal year, worked out from the open books as if their year-end entries were made: stock at
// its cost, the balances, and each open cheque as a line of its own. The open books are only read.
#pragma once

#include <QStringList>

struct NextYear;

struct CarryRules {
    QString stockAccount, resultAccount;
    QStringList closed;           // first digits of accounts that start at 0; the result takes their balances
    QString closingAccount = {};  // typed vouchers against this account close the year

    // True: `account` starts at 0 and is in the group of `known`, as the closing stock's account beside the stock's.
    bool startsAtZeroBeside(const QString& known, const QString& account) const;
};

// False: vouchers are unbalanced or documents have no voucher yet, and the user was told. An opening made of such books
// would be wrong.
bool areBooksFinished();

// Writes the new year's opening in one transaction, and replaces only what an earlier call has written. An account or
// an item whose opening was typed in the new year keeps it; the counter-account shows the difference.
void carryOpening(const NextYear& next, const CarryRules& rules);
