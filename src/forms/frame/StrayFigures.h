// A figure that was meant for another cell. Whoever types from paper and presses Enter once too often, or too seldom,
// gives the next account's code as an amount, or what he counted as a note.
#pragma once

#include <QString>

class TZyColumn;

// As the user leaves a cell of the rows. It has what it had before, and the cursor stays. Typed once more, it counts.
// `owner`: whose code it is, where that is known; a field above or below the rows refuses nothing else.
bool refusesStrayFigure(TZyColumn& column, int row, const QString& owner = {});

bool takesNotes(const TZyColumn& column);  // a text that is no code
