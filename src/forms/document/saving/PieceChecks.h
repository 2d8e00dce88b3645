// Goods with serial numbers shouldn't leave or come back without them: the list of numbers would tell nonsense.
#pragma once

struct DocumentCall;

bool arePiecesScanned(const DocumentCall& call);  // false: the user goes back to scan them
