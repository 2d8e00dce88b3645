// Figures that were meant for another cell. A user who types from paper and presses Enter once too often, or too
// seldom, enters the next account's code as an amount, or a quantity as a note.
#pragma once

#include <QString>

class TZyColumn;

// Called when the user leaves a cell of the rows. True: the figure was refused, the cell has its former text, and the
// cursor stays. The same figure is taken when it is typed once more. `owner`: name of the account or item whose code
// was typed, if known; a field above or below the rows only refuses such codes.
bool refusesStrayFigure(TZyColumn& column, int row, const QString& owner = {});

bool takesNotes(const TZyColumn& column);  // true: the column takes texts that are no codes
