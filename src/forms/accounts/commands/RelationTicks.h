// While the links of an account are edited, a tick column says which codes are linked. The ticks of a level are stored
// when the user leaves it, downwards or upwards. A link under which vouchers of this year stand is kept.
#pragma once

#include "forms/accounts/browser/BrowserCall.h"

QStringList linkedCodesOf(GridTable& grid, const CodeList& list);     // ticked in the column Relation
void storeTickOfRow(const BrowserCall& call, const QString& column);  // tick of the current row, for its children too
// If all ticks agree, the parent gets the same.
void storeTicksOfLevel(const BrowserCall& call, const QString& column);
void storeTicksForSaving(const BrowserCall& call, const QString& table, const QString& column);  // ticks of any level
