// What the grids tell a screen reader: a table whose cells have a text, the title of their column and the number of
// their row. The reader follows the cursor.
#pragma once

class TZyVelmoraGrid;

void letReadersIn(TZyVelmoraGrid& grid);  // once, when it is made
