// Finds codes with which a document can no longer be saved: somebody has deleted or changed them, or made them groups.
#pragma once

#include "actions/engines/messages/Refusals.h"

struct DocumentCall;

// Refusal of the first bad code in these rows, or else in the header; none: all codes are good.
std::optional<Refusal> refusedCode(const DocumentCall& call, const std::vector<int>& rows);
