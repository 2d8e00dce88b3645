// A shop's own lists name goods and accounts, and seldom have the program's codes.
#pragma once

class GridTable;

// Where a name stands in place of a code, or beside an empty one that the user would type, the code of whatever has
// exactly this name takes its place. Names that several have stay as they are: the save asks for them.
void findCodesByName(GridTable& grid);
