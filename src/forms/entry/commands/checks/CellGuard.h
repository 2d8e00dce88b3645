// What the checks that walk the rows share.
#pragma once

#include "forms/entry/engines/Guards.h"

// Starts a guard of the column P2: the result is the value that P3 names, and the column may be left again.
void openCellGuard(EntryCall& call);
// Such a guard as a whole. The first row that fails is named; the cell is emptied and keeps the caret.
void guardCell(EntryCall& call, const Phrase& message, const std::function<bool(int row)>& fails);

// For a text that names its row itself. Outside the scripts of columns the cursor goes there.
void rejectRow(const EntryCall& call, const RefusalRule& rule, const QString& text, int row, const QString& field = {});
