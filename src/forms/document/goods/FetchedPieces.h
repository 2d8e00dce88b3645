// Scanned pieces of goods that an order, note or recipe has brought into the rows. Such a row says how many pieces are
// due, but not which. A scanned piece is split off the row, at the row's price.
#pragma once

#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/DocumentCall.h"

#include <functional>

struct ScannedPiece {
    QString serial, item;
    UnitScan scan;
    std::function<int()> addRow;                                   // answers the added row; 0: the document is full
    std::function<void(int row, const QString& count)> typeCount;  // enters a quantity as if the user had typed it
};

// Finds the row with a single piece that takes the serial number, or splits it off another row. 0: no such piece is
// due; none: the document is full.
std::optional<int> rowOfDuePiece(const DocumentCall& call, const ScannedPiece& piece);
