// Scans, wherever the cursor stands. A scan is known by its text alone, however fast it came: the barcode of an item,
// the number of a piece, or the code on the label of an item that has no barcode.
#pragma once

#include "forms/document/DocumentCall.h"
#include "forms/frame/ScannedText.h"

// Counts 1 in the current row, if a scan in the list of goods has chosen its item.
void countPickedItem(DocumentCall& call);

// Begins the next customer's invoice, if the one on show is saved. If that isn't paid in full, the user is asked
// whether the goods are the next customer's. False: he goes back to save changes first.
bool beginNextInvoice(DocumentCall& call);

// Adds up a quantity that is typed after scans: it counts only the scanned pieces, so what the row had before them is
// added. From then on, the row is one that somebody has typed in.
void addToCounted(const DocumentCall& call, TZyColumn& column, int row);

// Takes a scan: the item gets a new row, or one more in its row, and the cell or field under the cursor gets its former
// text back. `column`: the cell or field that got the keys; null: nothing could be typed there. False: the text was no
// scan.
bool takeScan(DocumentCall& call, const TZyColumn* column, const QString& keys);
