// The purchase price of an item (M2) is that of its newest purchase. If no purchase is left, the item gets the price
// back that it had before the first one.
#pragma once

#include "forms/document/DocumentCall.h"

// Updates the purchase prices of the items that the script step "NoteItems" has noted. This belongs to the transaction
// that saves or deletes the document. The transaction may be repeated, so the notes are cleared only after it.
void takePurchasePrices(const DocumentCall& call);
