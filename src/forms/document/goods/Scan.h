// What a scanner types, wherever the cursor stands. It is known by its text alone, however fast it came: the barcode of
// an item, the number of a piece, or the code on the label of an item that has no barcode.
#pragma once

#include "forms/document/DocumentCall.h"
#include "forms/frame/ScannedText.h"

void countPickedItem(DocumentCall& call);  // of the current row, which a scan into a list of goods has filled

// The next customer begins the next invoice where the last one's is paid. False: there are changes that the user goes
// back to save.
bool beginNextInvoice(DocumentCall& call);

// A quantity typed behind scans stands for these alone: what the row had before them is added. Whatever is typed there,
// the row holds more than scans from then on.
void addToCounted(const DocumentCall& call, TZyColumn& column, int row);

// The item becomes a row or one more in its own, and the cell or field keeps what it had before. `column`: into which
// the keys were typed, null where nothing could be typed. False: this was no scan.
bool takeScan(DocumentCall& call, const TZyColumn* column, const QString& keys);
