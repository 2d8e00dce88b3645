// What lay on the party's account before a document was paid: money that a customer left before he got the goods, or
// that a supplier got before he sent them, and what goods that come back take off an open bill.
#pragma once

#include "forms/document/DocumentCall.h"

MoneyBefore moneyBefore(const DocumentCall& call);  // as the user has answered, else as the books say

// Before a document is saved that says that all of it is paid now.
void askAboutMoneyBefore(DocumentCall& call, const QString& cash);

// Before a key pays what is open of a stored one, where `paid` says what isn't. What came since would be booked twice.
void askAboutMoneySince(DocumentCall& call, const Amount& paid);
