// The payment, cash or card amount, that takes what is open of a document's total, and follows that when it changes.
#pragma once

#include "forms/document/DocumentCall.h"

// The party's money that pays for the document, as the user or plainly the books have said; empty: not known yet.
PaidAhead paidAhead(const DocumentCall& call);

bool takesRest(const DocumentCall& call, const QString& field);  // it follows the total, and nothing is typed over it
// What the books have of a payment, or had before a wrong key: only this can come back. 0 while the document is new.
Amount paidInBooks(const DocumentCall& call, const QString& field);
void takeRest(DocumentCall& call);  // writes the open amount into the payment that follows the total

// Clears the payments when the invoice on show becomes a new one, since they belong to the stored one. Amounts that
// were typed for the new one stay. If "All cash" or "All by card" was pressed since the document was read, the payment
// of that key takes what the other payment leaves of the new total.
void payNextPaper(DocumentCall& call);
