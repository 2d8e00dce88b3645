// Whether the rows of a data-entry window may be saved as far as their codes go. False: the user was told, the cursor
// stands there, and the script is stopped.
#pragma once

#include "forms/entry/EntryCall.h"

// Checks keys that mustn't repeat. Typed keys are also checked by the cell's exit script (SearchInGrid), which doesn't
// run for rows from a spreadsheet. Repeated keys that the books have already are accepted.
bool areKeysUnique(const EntryCall& call);

// Checks the codes of rows before their posting. `lines` is the condition for the document's stored lines; "": it is
// new.
bool mayBookCodes(const EntryCall& call, const QString& lines);
