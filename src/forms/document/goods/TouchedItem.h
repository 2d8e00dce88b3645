// An item that the cashier touched becomes a row, or one more in the last row that has it; what is typed next is its
// quantity. What is sold by weight is a row of its own.
#pragma once

#include "forms/document/DocumentCall.h"

class Column;

// Takes a touched item into `row`, which `fill` fills anew, or into a new row if `row` is 0. Answers the row; 0: the
// item wasn't taken, and the user knows why.
int takeTouched(const DocumentCall& call, const Column& item, int row, const std::function<void(int row)>& fill);

void addUp(const DocumentCall& call);  // the rows, into the header's totals
// By its id: it may have got another code since its button was made. False: it wasn't taken.
bool sellItem(DocumentCall& call, int itemId);
