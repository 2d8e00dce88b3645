// An item that the cashier touched becomes a row, or one more in the last row that has it; what is typed next is its
// quantity. What lies on the scale, while the option CommPort switches that on, is a row of its own. A scale that fails
// brings one piece.
#pragma once

#include "forms/document/DocumentCall.h"

bool sellItem(DocumentCall& call, const QString& code);  // false: it wasn't sold, and the user knows why
void goToCount(GridTable& grid, int row);
