// The first row of a data-entry grid as it stands before the load event: defaults of lists, the next numbers, and which
// defaults the user may change.
#pragma once

#include "forms/entry/EntryCall.h"

void startFirstRow(EntryCall& call);  // also finds ColReal and SgMainIsVisible
void readAllowedDefaults(const EntryCall& call, GridTable& grid, int objectId);  // defaults of this company
int nextTickNumber(const GridTable& grid);  // largest four-character number in the column "Tick", plus 1
