// Opening of a new fiscal year: the balances, the stock at its cost, and a line for each open cheque. It is worked out
// as if the old year had been closed, but that year stays open for corrections.
#pragma once

#include <QStringList>

struct NextYear;

struct CarryRules {
    QString stockAccount, resultAccount;
    QStringList closed;           // beginnings of codes whose balances go to the result, except stock kept in vouchers
    QString closingAccount = {};  // account of typed vouchers that close the year; "": none

    // True: `account` begins with a code in `closed`, and has the first digit of `known`. So the account of the closing
    // stock (115) is recognised by that of the stock (114).
    bool startsAtZeroBeside(const QString& known, const QString& account) const;
};

// False: the open books have unbalanced vouchers or documents without a voucher, so an opening would be wrong. The user
// was told.
bool areBooksFinished();

// Writes the new year's opening, or renews what an earlier call has written. Balances that users have typed in the new
// year stay.
void carryOpening(const NextYear& next, const CarryRules& rules);
