// The purchase price of an item (M2) is that of its newest purchase. Where none is left, the price comes back that the
// first one replaced.
#pragma once

#include "forms/document/DocumentCall.h"

// Of the items that the step "NoteItems" noted. Part of the document's save or deletion, in its transaction;
// that may be undone and repeated, so whoever commits it forgets the notes.
void takePurchasePrices(const DocumentCall& call);
