// The purchase price of an item (M2) is that of its newest purchase. If no purchase is left, the item gets the price
// back that it had before the first one.
#pragma once

#include "forms/document/DocumentCall.h"

// Updates the prices of items that the script step "NoteItems" has noted, in the transaction that saves or deletes the
// document. That transaction may be undone and repeated, so the notes are cleared only after its commit.
void takePurchasePrices(const DocumentCall& call);
