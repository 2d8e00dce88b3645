// Sorts a grid's rows. All sorts share one routine, and differ in keys and comparison.
#include "formbuilder/rows/GridSort.h"

#include "formbuilder/rows/RowOrder.h"

#include <array>

namespace {

// Slot 0 takes the column with SortIndex 1, and so on up to 4. Numbers that no column has leave
// their slot empty, and of two columns with the same number the later one wins.
std::array<QString, 4> chosenFields(const GridTable& grid) {
    std::array<QString, 4> fields;
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        if (column.SortIndex >= 1 && column.SortIndex <= 4) fields[size_t(column.SortIndex) - 1] = column.nameShown();
    }
    return fields;
}

}  // namespace

void markSorted(GridTable& grid, const TZyColumn& column, bool ascending) {
    // The comparison yields 1 for the sorted column and 0 for the others, which also clears an
    // order chosen over several columns.
    for (int index = 1; index < grid.columnCount(); ++index) grid.column(index).SortIndex = index == column.index();
    grid.SortKind = ascending ? 0 : 1;
}

void SortGridByColumn(GridTable& grid, int screenColumn, bool ascending) {
    const int column = grid.RealToColumn(screenColumn);
    if (column < 1) return;
    arrangeWholeRows(grid, rowOrder(grid, {column}, {.letters = Letters::Dictionary, .ascending = ascending}));
    grid.RowMove(1);
}

void SortGridByFieldsAsc(GridTable& grid, const QString& field1, const QString& field2, const QString& field3,
                         const QString& field4) {
    std::array<QString, 4> fields{field1, field2, field3, field4};
    grid.SortKind = 0;
    const QString first = fields[0].trimmed();
    // The Latin and the Arabic question mark mean the same, whichever keyboard was used.
    if (first == QLatin1String("?") || first == QStringLiteral("؟")) fields = chosenFields(grid);
    // Without a first field nothing is sorted, even if others are named. After "?" this means that
    // no column has SortIndex 1.
    if (fields[0].trimmed().isEmpty()) return;
    std::vector<int> columns;
    for (const QString& field : fields)
        if (const int column = grid.nameIndex(field.trimmed()); column > 0) columns.push_back(column);
    if (!columns.empty()) arrangeWholeRows(grid, rowOrder(grid, columns, {}));
}

std::vector<int> rowsInOrder(const GridTable& grid, const std::vector<int>& columns, Letters letters) {
    return rowOrder(grid, columns, {.letters = letters});
}

void arrangeWholeRows(GridTable& grid, const std::vector<int>& order) {
    std::vector<RowState> states;
    states.reserve(order.size());
    // The states are read before the rows move, because afterwards their numbers mean other rows.
    // With the order 3, 1, 2 the first state is that of old row 3, and the loop below gives it to
    // new row 1.
    for (const int row : order) states.push_back(grid.rowState(row));
    grid.arrangeRows(order);
    for (int row = 1; row <= int(states.size()); ++row)
        if (const RowState& state = states[size_t(row) - 1]; state != grid.rowState(row)) grid.setRowState(row, state);
}
