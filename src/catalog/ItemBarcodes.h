// An item may have seven abbreviations, from short codes to barcodes.
#pragma once

#include "toolkit/query/ZyQuery.h"

#include <optional>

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

// The item's barcode, long enough that a scan of it isn't taken for a quantity. An item without such a barcode gets one
// here, and keeps it. "": the item doesn't exist, or has no free field for a barcode.
QString barcodeOfItem(const QString& code);

// A bag with the label of a scale, whose barcode has the item and the weight: 2, the item's digits, five digits of
// grams or pieces and the check digit. How many digits the item has is told by the option ScaleLabel.
struct LabelledBag {
    QString item;
    int figure;  // grams of goods that are sold by weight, else pieces
};
std::optional<LabelledBag> bagWithLabel(const QString& barcode);
