// The search box of a data-entry grid hides rows and never takes them out, so whatever saves the grid saves all of it.
#pragma once

#include "toolkit/table/GridTable.h"

// Words joined by "+" must stand in one cell. Among goods an item's abbreviation finds that item alone. Answers how
// many rows stay on show.
int showRowsWith(GridTable& grid, const QString& typed, bool listsGoods);
