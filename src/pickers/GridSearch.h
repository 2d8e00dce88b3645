// Asks for a text, exact or contained, and puts the cursor on the first cell that has it, from the top, the bottom or
// the current row. Earlier texts are offered again.
#pragma once

class GridTable;

void searchInGrid(GridTable& grid);
