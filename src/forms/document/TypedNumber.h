// A stored document keeps its number. Another number that the user types over it names the document that he wants to
// see.
#pragma once

#include "forms/document/DocumentCall.h"

// Called when the number field is left. An unchanged document gives way to the one with the typed number, by the
// field's button. Otherwise the old number comes back, and a message says why.
void followTypedNumber(DocumentCall& call, const TZyColumn& numberField);
