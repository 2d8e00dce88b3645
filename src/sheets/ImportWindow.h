// Shows what an import would put into a grid, under the grid's own titles, and asks whether to take it.
#pragma once

class GridTable;
struct SheetImport;

bool showImportWindow(const GridTable& grid, const SheetImport& rows);
