// Quantities in cartons, packs and loose pieces, as stored rows have them.
#pragma once

class GridTable;

// Moves a row's quantity into loose pieces if the row has cartons, packs or loose pieces that don't add up to the
// quantity, as after a correction while cartons were switched off. Otherwise Enter in a cell of packs would replace the
// right quantity by their sum.
void dropPacksThatDontFit(GridTable& grid);
