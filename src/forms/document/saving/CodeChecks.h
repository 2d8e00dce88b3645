// Check of the codes in a document, such as those of accounts and items, before its save: they may be mistyped or
// deleted. Codes that it was stored with may stay.
#pragma once

#include "actions/engines/messages/Refusals.h"

struct DocumentCall;

// Why the document can't be saved with the codes in its header and in these rows; empty: it can.
std::optional<Refusal> refusedCode(const DocumentCall& call, const std::vector<int>& rows);
