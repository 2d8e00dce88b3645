// Codes that a document may no longer be saved with: somebody deleted or recoded them, or hung others below them.
#pragma once

#include "actions/engines/messages/Refusals.h"

struct DocumentCall;

// Checks the codes of these rows, then those of the header.
std::optional<Refusal> refusedCode(const DocumentCall& call, const std::vector<int>& rows);
