// Lets the user choose a spreadsheet and takes its first sheet into the window's grid. Nothing is stored: the window's
// own save does that. The commands differ in how the sheet's columns find those of the grid.
#pragma once

#include "actions/Call.h"

enum class SheetMatch {
    ByTitle,     // in any order
    ByPosition,  // past the column of ticks
    Aligned,     // by title, too; from here on, the lines of a cell stay apart
    ByKey        // the rows stay; P3's column changes where P2's equals the sheet's in the same row
};

// The first sheet of a file that the user chooses, without blank rows on top; empty: there is nothing to enter.
QList<QStringList> chosenSheet(Call& call, SheetMatch match);
// Any P1 starts in the folder of definition and user; the values that P2 and P3 name lead further down.
void importSheet(Call& call, const SheetMatch& match);
