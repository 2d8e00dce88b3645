// The amount of a document that is open today, and the money that pays it.
//
// A stored payment is a fact and stays. The keys "All cash" and "All by card" settle what is open of the total today.
// If the party has money on its account from before, the user is asked once for each document whether that pays
// (MoneyBefore.h). His answer, Yes or No, holds for that document and that party alone.
//
// MoneyBefore::due() turns his answer into an amount.
#pragma once

#include "forms/document/DocumentCall.h"

// Open amount of one of the party's invoices or returns. `otherwise`: answer for papers of the walk-in customer, who
// pays at once.
Amount openToday(const DocumentCall& call, int kind, const QString& number, const Amount& otherwise);

// The user's answer about this party's money; empty: nobody was asked.
MoneyBefore answeredMoney(const DocumentCall& call);

void takeRest(DocumentCall& call);  // the payment that follows the total takes the open amount

// Clears the payments when the document on show becomes a new one, since they belong to the stored one. Amounts that
// were typed for the new one stay. If "All cash" or "All by card" was pressed since the document was read, that payment
// takes what the other one leaves of the new total.
void payNextPaper(DocumentCall& call);
