// Rows of a new paper that were entered for different parties. The user has changed the party's name in between: either
// it was wrong, or he has forgotten to save the first one's paper.
#pragma once

#include "forms/document/DocumentCall.h"

// Code of the party that the user has entered; empty: it is only proposed.
QString typedParty(const DocumentCall& call);

// False: the user was asked before the save, and not all rows are the party's.
bool areForOneParty(const DocumentCall& call);
