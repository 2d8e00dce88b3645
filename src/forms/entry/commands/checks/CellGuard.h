// Common parts of the checks that go through the rows.
#pragma once

#include "forms/entry/engines/Guards.h"

// Starts a guard of the column P2: the result is the value that P3 names, and the column may be left again.
void openCellGuard(EntryCall& call);
// Checks a cell against all rows. The first row that fails is named; the cell is emptied and keeps the caret.
void guardCell(EntryCall& call, const Phrase& message, const std::function<bool(int row)>& fails);

// Refuses a row with a text that names the row already. Outside the scripts of columns the cursor goes there.
void rejectRow(const EntryCall& call, const RefusalRule& rule, const QString& text, int row, const QString& field = {});
