// Lets the user choose a spreadsheet and takes its first sheet into the window's grid. Nothing is stored: the window's
// own save does that. The commands differ in how the sheet's columns find those of the grid.
#pragma once

#include "actions/Call.h"
#include "actions/engines/loading/FormerRows.h"

enum class SheetMatch {
    ByTitle,     // in any order; the sheet must be as wide as the grid
    ByPosition,  // past the column of ticks
    Aligned,     // in the grid's order, with gaps
    ByKey        // the rows stay; P3's column changes where P2's equals the sheet's in the same row
};

// Any P1 starts in the folder of definition and user; the values that P2 and P3 name lead further down.
// It shows a sheet first, and remembers where columns below such titles went.
PastedInto sheetWindow(const Call& call, SheetMatch match = SheetMatch::ByTitle);
void importSheet(Call& call, const SheetMatch& match);
// The sheet stands in the grid. Its rows are completed as if typed, and what it doesn't say comes back.
void enterSheet(GridTable& grid, FormerRows& former, TakenCells said);
