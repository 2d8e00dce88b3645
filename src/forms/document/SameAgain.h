// The user has changed a stored document into the next one. That becomes a new document, and the stored one stays as it
// was.
#pragma once

#include "forms/document/DocumentCall.h"

// Decides before a save whether the changes correct the stored document or are the next one. In doubt the user is
// asked.
void settleWhichPaper(DocumentCall& call);

// Says which rows "Yes" takes along to the next party: the first one may have been forgotten in the stored document.
QString rowsOfNextParty(const DocumentCall& call);
// Begins the walk-in customer's document with the rows that were added to the stored one.
void beginNextWithAddedRows(DocumentCall& call);
