#include "toolkit/table/UntouchedRow.h"

bool isUntouched(const GridTable& grid, int row) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString text = grid.cell(index, row).trimmed();
        if (column.RowTops() == 0 && !text.isEmpty() && text != column.Default.trimmed()) return false;
    }
    return true;
}
