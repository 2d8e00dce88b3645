// Codes that a document may no longer be saved with: somebody deleted or recoded them, or hung others below them.
#pragma once

#include "actions/engines/messages/Refusals.h"

struct DocumentCall;

std::optional<Refusal> refusedCode(const DocumentCall& call);  // of the rows, then of the header
std::optional<Refusal> refusedCodeOfHeader(const DocumentCall& call);
