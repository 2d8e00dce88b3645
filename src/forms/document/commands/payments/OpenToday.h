// What is open of a document today, and how it is paid. The keys "All cash" and "All by card" settle the open amount.
//
// What was stored as paid stays: what is typed over it on a later day came besides. A tailor got 3,000 of 6,000 with
// the order. Three weeks later he types 3,000 into the same field: now 6,000 are paid. On the day of the last save, or
// beyond what is open today, a typed amount replaces the stored one: it corrects that, or is the sum of both parts.
//
// If the party has money on its account from before, the user may be asked whether that pays for the document
// (MoneyBefore.h). His answer, Yes or No, holds for that document and that party alone. MoneyBefore::due() turns it
// into an amount.
#pragma once

#include "forms/document/DocumentCall.h"

// Open amount of one of the party's invoices or returns. `otherwise`: the answer if the books follow no such paper, as
// for the walk-in customer, who pays at once.
Amount openToday(const DocumentCall& call, int kind, const QString& number, const Amount& otherwise);

// Amount that the user has typed over the field's stored payment, if it probably came besides that; 0: none. He is
// asked before the save.
Amount laterPart(const DocumentCall& call, const QString& field);

// What the user, or plainly the books, have said about this party's money from before; empty: nothing yet.
MoneyBefore answeredMoney(const DocumentCall& call);

void takeRest(DocumentCall& call);  // writes the open amount into the payment, cash or card, that follows the total

// Clears the payments when the invoice on show becomes a new one, since they belong to the stored one. Amounts that
// were typed for the new one stay. If "All cash" or "All by card" was pressed since the document was read, the payment
// of that key takes what the other payment leaves of the new total.
void payNextPaper(DocumentCall& call);
