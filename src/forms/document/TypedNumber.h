// A stored document keeps its number: another one that is typed over it names the document that the user wants to see.
#pragma once

#include "forms/document/DocumentCall.h"

// When the number field is left. On an unchanged document the field's button brings the one that was named; else the
// old number comes back, and the user knows why.
void followTypedNumber(DocumentCall& call, const TZyColumn& numberField);
