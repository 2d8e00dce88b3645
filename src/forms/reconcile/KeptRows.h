// Rows of the table VerifyOpen, which a statement leaves to the next ones of its account, and to itself when its month
// is done again.
#pragma once

#include "toolkit/values/Amount.h"

enum KeptSide {
    OurBooks,
    Bank,       // open items, as of our books
    Statement,  // the balance of our books
    OursByHand,
    BankByHand,  // rows that were matched by hand
    Day          // what our books moved then
};

inline const QStringList itemTexts{"SanadDate", "F8", "DocNote"},
    itemAmounts{"Bedehkar", "Bestankar", "Withdrawal", "Deposit"}, itemFields = itemTexts + itemAmounts;
using OpenItem = QHash<QString, QString>;  // by these fields
