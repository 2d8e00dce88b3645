#include "actions/engines/rows/ProposedRow.h"

#include "toolkit/values/AmountRules.h"

bool holdsOnlyProposals(const GridTable& table, int row, Zero zero, int but) {
    if (isUntouched(table, row)) return true;
    for (int index = 1; index < table.columnCount(); ++index) {
        const TZyColumn& column = table.column(index);
        const QString text = table.cell(index, row).trimmed();
        const bool isTyped = index != but && column.Visible() && !column.ReadOnly && column.RowTops() == 0;
        const bool isPassed = zero == Zero::IsEmpty && column.isNumber() && amountOrZero(text).isZero();
        if (isTyped && !isPassed && !text.isEmpty() && text != column.Default.trimmed()) return false;
    }
    return true;
}
