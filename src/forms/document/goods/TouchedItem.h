// An item that the cashier touched becomes a row, or one more in the last row that has it; what is typed next is its
// quantity. What lies on the scale, while the option CommPort switches that on, is a row of its own. A scale that fails
// brings one piece, and what was weighed and typed then keeps its row as well.
#pragma once

#include "forms/document/DocumentCall.h"

// `touched`: ids of rows whose quantity was only touched so far. False: it wasn't sold, and the user knows why.
bool sellItem(DocumentCall& call, const QString& code, QSet<int>& touched);
void goToCount(GridTable& grid, int row);
