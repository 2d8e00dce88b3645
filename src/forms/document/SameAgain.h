// The same again: a stored document was opened, and changed into the next one. That begins with what stands in the
// window, and the stored one stays as it was.
#pragma once

#include "forms/document/DocumentCall.h"

// Before a save. The user is asked where the changes may be either.
void settleWhichPaper(DocumentCall& call);
