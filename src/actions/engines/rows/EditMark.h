// The mark of a data-entry row that was changed since its load. Savers that take only edited rows look for it, so
// whoever writes into such a grid sets it, from other windows too.
#pragma once

#include "toolkit/table/GridTable.h"

inline constexpr QStringView editMarkField = u"CellEdit", editMark = u"/";

inline void markEdited(GridTable& grid, int row) {
    grid.Modify = true;
    grid.SetByField(editMarkField, row, editMark.toString());
}
