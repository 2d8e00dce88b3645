// Rows that an order, a note or a recipe brought tell how many pieces are due, but not which: a scanned one comes out
// of them, at their price.
#pragma once

#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/DocumentCall.h"

#include <functional>

struct ScannedPiece {
    QString serial, item;
    UnitScan scan;
    std::function<int()> addRow;                                   // 0: the document is full, and the user was told
    std::function<void(int row, const QString& count)> typeCount;  // as the user would
};

// The row that takes the number: it has one piece, which may have been split off for it. 0: no piece is due; none: no
// row could be added.
std::optional<int> rowOfDuePiece(const DocumentCall& call, const ScannedPiece& piece);
