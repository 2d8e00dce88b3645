// Scans, wherever the cursor stands. A scan is recognised by its text, not by its speed.
#pragma once

#include "forms/document/NextParty.h"
#include "forms/frame/ScannedText.h"

// Gives the current row the quantity 1 if it has none, after a scan in the list of goods has chosen its item.
void countPickedItem(DocumentCall& call);

// Called before goods are added. If a sale or return was just saved, they probably begin the next customer's invoice.
// If the saved one isn't paid in full or has changed, the user is asked first. If he can't begin another one here, he
// is asked whether the saved one gets the goods. False: no goods are added.
// `typedItem`: name of an item whose code was typed, and not scanned. A cashier scans one customer's goods behind the
// other's. Whoever types codes may as well have saved a long invoice midway, so no answer is in front for him. If he
// has already typed into the saved one, he mostly goes on there: "No" is in front.
bool beginNextInvoice(DocumentCall& call, const QString& typedItem = {});

// A quantity that is typed right after scans stands for the scanned pieces alone, so what the row had before them is
// added. From then on, the row counts as typed.
void addToCounted(const DocumentCall& call, TZyColumn& column, int row);

// Takes a scan out of the cell or field under the cursor: the item gets a new row, or one more in its row. `column`:
// the cell or field that got the keys; null: nothing could be typed there. False: no scan was taken.
bool takeScan(DocumentCall& call, const TZyColumn* column, const QString& keys);
