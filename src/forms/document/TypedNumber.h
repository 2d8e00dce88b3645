// A stored document keeps its number. Another number that the user types over it names the document that he wants to
// see.
#pragma once

#include "forms/document/DocumentCall.h"

// Called when the number field is left. Shows the document with the typed number, as the field's button does. If there
// is none, or the one on show has unsaved changes, the old number comes back.
void followTypedNumber(DocumentCall& call, const TZyColumn& numberField);
