// Which rows of a data-entry grid count. The last one usually waits for typing, so it is saved only when it is
// complete; an incomplete row above it is a fault that a saver names.
#pragma once

#include "actions/engines/rows/EditMark.h"

struct EntryCall;

// The first required column that is empty in the row; null when it is complete. Unlike for saving, "0" will do.
const TZyColumn* missingColumn(const GridTable& grid, int row);
QString lacksValueText(const TZyColumn& column);

enum class Marked { AllRows, OnlyEdited };  // without the column of marks every row counts as edited
std::vector<int> savableRows(const GridTable& grid, Marked which = Marked::AllRows);

// For commands that fill whole columns: all rows but the one that waits for typing, which would be saved as a record if
// it were filled. A cell's own script may run before anything is typed, so it fills the waiting row, too.
int lastRowToFill(const EntryCall& call);

// Last row for commands that compute figures: a 0 is no reason to begin a grid that is still empty.
int lastRowToCompute(const GridTable& grid);

// True: the user hasn't begun the row. It holds only defaults, the first item of a list, and what the form repeats of
// the row before.
bool holdsOnlyGivenValues(const EntryCall& call, int row);
QStringList repeatedColumns(const EntryCall& call);  // by display name

// The first row that keeps the grid from being saved, 0 when there is none. A single row must be complete.
int firstUnsavableRow(const GridTable& grid);

void takeComboDefault(TZyColumn& column);  // an empty column may want its list's first item
