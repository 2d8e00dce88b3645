// Items that the cashier touches, or picks from the lists of goods. A quantity typed next stands for the touched
// pieces. Goods sold by weight get a row for each bag.
#pragma once

#include "forms/document/DocumentCall.h"

class Column;

// Takes a touched item into `row`, which `fill` fills anew, or into a new row if `row` is 0. Answers the row; 0: the
// item wasn't taken, and the user knows why.
int takeTouched(const DocumentCall& call, const Column& item, int row, const std::function<void(int row)>& fill);

// Adds up the rows into the header's totals, which stay as they are if the sum is 0.
void addUp(const DocumentCall& call);
// Takes an item by its id, since its code may have changed since its button was made. False: the item wasn't taken.
bool sellItem(DocumentCall& call, int itemId);
