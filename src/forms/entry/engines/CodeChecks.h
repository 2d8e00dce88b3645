// Whether the rows of a data-entry window may be saved as far as their codes go. False: the user was told, the cursor
// stands there, and the script is stopped.
#pragma once

#include "forms/entry/EntryCall.h"

// Cells whose exit script searches the grid (SearchInGrid) refuse what another row has. A sheet fills them without it.
// Rows that both stand so in the books stay.
bool areKeysUnique(const EntryCall& call);

// Of rows that are posted. `lines` are those of the document in the books, a condition; "" for a new one.
bool mayBookCodes(const EntryCall& call, const QString& lines);
