// Quantities in cartons, packs and loose pieces, as stored rows have them.
#pragma once

class GridTable;

// Clears cartons and packs that don't add up to the row's quantity, as after a correction while several units were
// switched off. The next Enter would replace the correct quantity with theirs.
void dropPacksThatDontFit(GridTable& grid);
