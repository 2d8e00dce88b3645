/*
 * Sorts the row numbers into kept and dropped, moves the dropped rows to the end and cuts them off
 * by lowering the row count.
 */
#include "actions/engines/KeepRows.h"

int keepRows(GridTable& table, const std::function<bool(int row)>& keeps) {
    std::vector<int> order, dropped;
    std::vector<RowState> states;
    for (int row = 1; row < table.rowCount(); ++row) (keeps(row) ? order : dropped).push_back(row);
    if (dropped.empty()) return 0;

    const int kept = int(order.size());
    // States are read at the old numbers and set again at the new ones: with rows 1 and 3 of 4
    // kept, the order is 1, 3, 2, 4 and row 2 gets the state of old row 3.
    for (const int row : order) states.push_back(table.rowState(row));
    order.insert(order.end(), dropped.begin(), dropped.end());
    table.arrangeRows(order);
    for (int row = 1; row <= kept; ++row) table.setRowState(row, states[size_t(row - 1)]);

    const bool needsRow = kept == 0 && table.kind() == TableKind::RecordGrid;
    table.setRowCount(needsRow ? 2 : kept + 1);
    if (needsRow) {
        table.Clear(1);
        table.setRowState(1, {});
    }
    return int(dropped.size());
}
