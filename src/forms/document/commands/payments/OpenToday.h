// What is open of the document today, and who pays it.
//
// What was stored as paid is a fact and stays. "All cash" and "All by card" settle what is open of the total today,
// this way or the other. Whose money lies there from before is asked about once for each document (MoneyBefore.h), and
// the answer, Yes or No, holds for that document and that party alone.
//
// MoneyBefore::due() turns that answer into amounts. Whatever pays, asks or tells reads it: the keys (PaymentKeys.cpp),
// the questions of a save (PaidQuestions.cpp) and the card terminal (AtTerminal.cpp).
#pragma once

#include "forms/document/DocumentCall.h"

// Of an invoice or return of the party's; `otherwise` for the walk-in customer's, who pays at once.
Amount openToday(const DocumentCall& call, int kind, const QString& number, const Amount& otherwise);

MoneyBefore answeredMoney(const DocumentCall& call);  // for this party; none where nobody was asked

void takeRest(DocumentCall& call);  // the amount of state.rest takes what is open

// The stored document keeps what was paid with it; the one on show becomes a new document: nothing is paid with it yet,
// unless "All cash" or "All by card" was pressed since the document was read, which then takes the new one's whole
// total.
void payNextPaper(DocumentCall& call);
