// Rows that an order, a note or a recipe brought tell how many pieces are due, but not which: a scanned one comes out of
// them, at their price.
#pragma once

#include "forms/document/DocumentCall.h"

#include <functional>

using TypeCount = std::function<void(int row, const QString& count)>;  // as the user would

// The row that takes the number: it has one piece and none yet. It may have been split off for it. 0: no piece is due.
int rowOfDuePiece(const DocumentCall& call, const UnitScan& scan, const QString& item, const TypeCount& typeCount);
