// Finds codes with which a document can no longer be saved: somebody has deleted or changed them, or made them groups.
#pragma once

#include "actions/engines/messages/Refusals.h"

struct DocumentCall;

// Checks the codes of these rows, then those of the header.
std::optional<Refusal> refusedCode(const DocumentCall& call, const std::vector<int>& rows);
