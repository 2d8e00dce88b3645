// An item that the cashier touched becomes a row, or one more in the last row that has it; what is typed next is its
// quantity. What is sold by weight is a row of its own.
#pragma once

#include "forms/document/DocumentCall.h"

class Column;

// `row`: the one that has it, which `fill` fills anew; 0: a new one. Answers 0 if it wasn't taken, and the user knows
// why.
int takeTouched(const DocumentCall& call, const Column& item, int row, const std::function<void(int row)>& fill);

void addUp(const DocumentCall& call);  // the rows, into the header's totals
// By its id: it may have got another code since its button was made. False: it wasn't taken.
bool sellItem(DocumentCall& call, int itemId);
