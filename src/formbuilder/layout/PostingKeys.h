// Hidden columns by which posting finds a document's voucher lines again.
#pragma once

#include "toolkit/table/ZyColumnList.h"

void AddPostingKeyColumns(TZyColumnList& header, GridTable& grid);  // adds the key columns that are missing
