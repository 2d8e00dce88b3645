// Money that was on the party's account before a document was paid: a customer left it before he got the goods, or a
// supplier got it before he sent them. For returned goods, it is the open debt that they reduce.
#pragma once

#include "forms/document/DocumentCall.h"

// The party's money from before that pays for the document: by the user's answer, or else as the books propose.
MoneyBefore moneyBefore(const DocumentCall& call);

// Called before a save. If all of the document is said to be paid now, though the party has money from before, asks
// whether that money has paid for it. `cash`: header field of the cash.
void askAboutMoneyBefore(DocumentCall& call, const QString& cash);

// Called before "All cash" or "All by card" pays the rest of a stored document. Asks about money or goods that came
// since its save, which would otherwise be booked twice. `paid`: what is paid already.
void askAboutMoneySince(DocumentCall& call, const Amount& paid);
