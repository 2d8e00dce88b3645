// Rows of the table VerifyOpen, which a statement leaves to the next statements of its account, and to itself if its
// month is done again.
#pragma once

#include "toolkit/values/Amount.h"

enum KeptSide {
    OurBooks,
    Bank,       // open items of the bank, as OurBooks has those of our books
    Statement,  // balance of our books at the end
    OursByHand,
    BankByHand,  // rows that were matched by hand
    Day,         // sum of our books' movements on a day
    OnPaper      // no rows of the bank were read: the user has marked our lines beside its paper, or it has none
};

inline const QStringList itemTexts{"SanadDate", "F8", "DocNote"},
    itemAmounts{"Bedehkar", "Bestankar", "Withdrawal", "Deposit"}, itemFields = itemTexts + itemAmounts;
using OpenItem = QHash<QString, QString>;  // texts by itemFields
