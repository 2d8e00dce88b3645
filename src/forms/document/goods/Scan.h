// Scans, wherever the cursor stands. A scan is known by its text alone, however fast it came: the barcode of an item,
// the number of a piece, or the code on the label of an item that has no barcode.
#pragma once

#include "forms/document/DocumentCall.h"
#include "forms/frame/ScannedText.h"

// Gives the current row the quantity 1, after a scan in the list of goods has chosen its item.
void countPickedItem(DocumentCall& call);

// Called before goods are added. If a saved invoice is on show, the next customer's begins; if that invoice isn't paid
// in full, the user is asked first. False: he goes back to unsaved changes, and no goods are added.
bool beginNextInvoice(DocumentCall& call);

// A quantity that is typed after scans only stands for the scanned pieces, so what the row had before them is added.
// From then on, the row counts as typed.
void addToCounted(const DocumentCall& call, TZyColumn& column, int row);

// Takes a scan: the item gets a new row, or one more in its row, and the cell or field under the cursor gets its former
// text back. `column`: the cell or field that got the keys; null: nothing could be typed there. False: the text was no
// scan.
bool takeScan(DocumentCall& call, const TZyColumn* column, const QString& keys);
