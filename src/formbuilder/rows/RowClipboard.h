// Carries ticked rows from one grid to another, or within one. Values go column by column, so both grids should have
// the same columns. A copy stays until the next one.
#pragma once

class GridTable;

void CopySelectedRows(const GridTable& grid);  // rows whose cell "Selected" is ticked
void PasteCopiedRows(GridTable& grid);         // above the current row, in their order
