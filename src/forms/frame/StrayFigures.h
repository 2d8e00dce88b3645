// A figure that was meant for another cell. Whoever types from paper and presses Enter once too often, or too seldom,
// gives the next account's code as an amount, or what he counted as a note.
#pragma once

class TZyColumn;

// As the user leaves a cell of the rows. It has what it had before, and the cursor stays. Typed once more, it counts.
// In figures of goods nobody looks for codes of parties, which prices may be like, but where one is likely.
bool refusesStrayFigure(TZyColumn& column, int row, bool mayBeParty = false);
