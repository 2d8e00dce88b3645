// A posted document has no rows of its own: they are read back from its voucher lines, by the posting rules taken
// backwards. The lines of one row share a ColumnNum; lines for the whole document have none.
#pragma once

#include "forms/entry/EntryCall.h"

// Both take the active year and the lines that are in use. False: no row was built, and the grid is empty.
bool LoadDocumentByCondition(EntryCall& call, const QString& condition);
bool LoadDocumentByResid(EntryCall& call, int rasidNum);

// The latter with all that belongs to a stored document on show: its id, totals, fields and the keys of its rows.
bool showStoredDocument(EntryCall& call, int rasidNum);

void becomeNewReceipt(EntryCall& call, int number);  // the rows on show are no stored document's any more
