// An item that the cashier touched becomes a row, or one more in the last row that has it; what is typed next is its
// quantity. What is sold by weight is a row of its own.
#pragma once

#include "forms/document/DocumentCall.h"

bool sellItem(DocumentCall& call, const QString& code);  // false: it wasn't sold, and the user knows why
void goToCount(GridTable& grid, int row);
