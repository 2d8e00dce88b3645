// Scanned pieces of goods whose row was fetched from an order, a note or a product's list of materials. That row says
// how many pieces are due, but not which. Each scanned piece gets a row of its own, at the price of the fetched one.
#pragma once

#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/DocumentCall.h"

#include <functional>

struct ScannedPiece {
    QString serial, item;
    UnitScan scan;
    std::function<int()> addRow;  // answers an empty row for the piece; 0: the document is full
    std::function<void(int row, const QString& count)> typeCount;  // enters a quantity as if the user had typed it
};

// Answers a row of one piece for the serial number, split off a fetched row if need be. 0: no such piece is due;
// nothing: the document is full.
std::optional<int> rowOfDuePiece(const DocumentCall& call, const ScannedPiece& piece);
