// Money that was on the party's account before a document was paid: a customer left it before he got the goods, or a
// supplier got it before he sent them. For returned goods, it is what they take off an open bill.
#pragma once

#include "forms/document/DocumentCall.h"

MoneyBefore moneyBefore(const DocumentCall& call);  // by the user's answer, or else by the books

// Asks before the save of a document that is said to be paid in full now, although the party has money from before.
// `cash`: header field of the cash.
void askAboutMoneyBefore(DocumentCall& call, const QString& cash);

// Asks before a key pays the open rest of a stored document, since money that came after its save would be booked
// twice. `paid`: amount that is paid already.
void askAboutMoneySince(DocumentCall& call, const Amount& paid);
