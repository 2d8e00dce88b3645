#include "actions/engines/rows/ProposedRow.h"

bool holdsOnlyProposals(const GridTable& table, int row) {
    if (isUntouched(table, row)) return true;
    for (int index = 1; index < table.columnCount(); ++index) {
        const TZyColumn& column = table.column(index);
        const QString text = table.cell(index, row).trimmed();
        const bool isTyped = column.Visible() && !column.ReadOnly && column.RowTops() == 0;
        if (isTyped && !text.isEmpty() && text != column.Default.trimmed()) return false;
    }
    return true;
}
