// The cartons, packs and loose pieces of stored rows.
#pragma once

class GridTable;

// The quantity counts. Packs that don't make it up, as after a correction while several units were switched off, go:
// they would replace it with the next Enter.
void dropPacksThatDontFit(GridTable& grid);
