// A stored document keeps its number. Another number that the user types over it names the document that he wants to
// see.
#pragma once

#include "forms/document/DocumentCall.h"

// Called when the number field is left, unless the field has an exit script. A number typed over that of a stored
// document names another one, which the field's button loads. If none is loaded, as with unsaved changes, the old
// number comes back. In a new document the number of a stored one stays, and a card tells whose that is.
void followTypedNumber(DocumentCall& call, const TZyColumn& numberField);
