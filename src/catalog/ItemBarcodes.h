// An item may have seven abbreviations, from short codes to barcodes.
#pragma once

#include "toolkit/query/ZyQuery.h"

inline constexpr int shortestBarcode = 8;
inline constexpr const char* abbreviationColumns[] = {"Mokhafaf1", "Mokhafaf2", "Mokhafaf3", "Mokhafaf4",
                                                      "Mokhafaf5", "Mokhafaf6", "Mokhafaf"};

// A list of goods was answered by a scanner: that is one piece.
inline bool& pickedByScan() {
    static bool picked = false;
    return picked;
}

TZyQuery itemsWithBarcode(const QString& barcode);  // at most two, which is enough to see that items share the barcode

// Names the items that share a barcode, a line for each of `barcodes`. Sizes or colours of an item may share one; a
// scan then asks which item is meant.
QStringList notesOnSharedBarcodes(const QStringList& barcodes);

// The item's barcode that no scanner's text can confuse with a quantity. An item without one gets it here. "": the item
// doesn't exist.
QString barcodeOfItem(const QString& code);
