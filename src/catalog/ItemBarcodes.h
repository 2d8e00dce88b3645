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

TZyQuery itemsWithBarcode(const QString& barcode);  // at most two: enough to know that it isn't one's own

// For each of these that several items have, one line that names them. They may share one, sizes or colours for
// example; a scan then asks which is meant.
QStringList notesOnSharedBarcodes(const QStringList& barcodes);

// The one that a scanner can tell from a quantity. An item without gets it here, and keeps it; "": there is no such
// item.
QString barcodeOfItem(const QString& code);
