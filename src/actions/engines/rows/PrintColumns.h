// An open grid takes over what its definition says of printing: which columns, how wide, in which fonts.
#pragma once

#include "catalog/Definition.h"
#include "toolkit/table/GridTable.h"

void takePrintColumns(GridTable& grid, const Definition& saved);
