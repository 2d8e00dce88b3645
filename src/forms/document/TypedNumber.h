// A stored document keeps its number. Another number that the user types over it names the document that he wants to
// see.
#pragma once

#include "forms/document/DocumentCall.h"

// Called when the number field is left. While a stored document is on show, the typed number names another one, which
// is then shown as by the field's button. The old number comes back if there is no such document, or if changes are
// unsaved.
void followTypedNumber(DocumentCall& call, const TZyColumn& numberField);
