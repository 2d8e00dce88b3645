// An item's purchase price (M2) follows its newest purchase of the year. If none is left, the item gets the price back
// that it had before the year's first purchase, unless somebody has typed another since.
#pragma once

#include "forms/document/DocumentCall.h"

// Updates the purchase prices of the items that the script step "NoteItems" has noted. This belongs to the transaction
// that saves or deletes the document. The transaction may be repeated, so the notes are cleared only after it.
void takePurchasePrices(const DocumentCall& call);
