// Rows of a new paper that were entered for different parties. The user has changed the party's name in between: either
// it was wrong, or he has forgotten to save the first one's paper.
#pragma once

#include "forms/document/DocumentCall.h"

QString typedParty(const DocumentCall& call);       // code of the party that he has entered; empty: it is only proposed
bool mayBeOneParties(const DocumentCall& call);  // false: he was asked before the save, and not all rows are the party's
