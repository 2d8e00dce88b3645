// Print settings of a definition: which columns, how wide, in which fonts. An open grid takes them over.
#pragma once

#include "catalog/Definition.h"
#include "toolkit/table/GridTable.h"

// A filter's field is a row of the definition too, but neither shown nor printed.
bool onlyFilters(const TDualList& column);

void takePrintColumns(GridTable& grid, const Definition& saved);
