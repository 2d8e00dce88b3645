// A stored document that the user has changed into the next one. The new document begins with what the window shows,
// and the stored one stays as it was.
#pragma once

#include "forms/document/DocumentCall.h"

// Decides before a save whether the changes correct the stored document or are the next one. In doubt the user is
// asked.
void settleWhichPaper(DocumentCall& call);
