// The rows that the user has ticked in the column "Selected", with whatever sign.
#pragma once

#include "toolkit/table/GridTable.h"
#include "toolkit/values/Amount.h"

// What the grid's filter hides is left out: nobody sees it go. Where a search hides rows, ticks are set in one search
// after the other, and all of them count.
enum class Ticked { OnShow, AlsoHidden };

std::vector<int> tickedRows(const GridTable& grid, Ticked which = Ticked::OnShow);

// Makes each of them the current row in turn, from the top. `visit` may add, drop and move rows: one that is gone or
// has lost its tick is passed over. False: none was ticked.
bool forTickedRows(GridTable& grid, const std::function<void(int row)>& visit, Ticked which = Ticked::OnShow);

// By "column of boxes, column of amounts"; a box that is ticked shows "-".
struct TickedSum {
    Amount total;
    int count = 0;
};
TickedSum sumOfTicked(GridTable& grid, const QString& columns);
