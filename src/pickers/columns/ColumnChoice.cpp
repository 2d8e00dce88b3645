/*
 * Picks the columns of a grid that its dialogs work on. The lists start from dataColumns and may
 * drop more; they hold pointers into the grid, so they serve only while its columns stay in place.
 * sortFields reads the priorities that the dialogs leave in the columns.
 */
#include "pickers/columns/ColumnChoice.h"

#include "pickers/filter/FilterField.h"
#include "toolkit/table/GridTable.h"

#include <algorithm>

QList<TZyColumn*> dataColumns(GridTable& grid) {
    QList<TZyColumn*> columns;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (!isFilterOnly(grid.column(index))) columns += &grid.column(index);
    return columns;
}

QList<TZyColumn*> sheetColumns(GridTable& grid) {
    QList<TZyColumn*> columns = dataColumns(grid);
    columns.removeIf([](const TZyColumn* column) {
        const bool isSwitchedOff = column->TitleName.contains(u'[');
        // A visible column stays even without a title.
        return !column->Visible() && (isSwitchedOff || column->Title.trimmed().isEmpty());
    });
    return columns;
}

QList<TZyColumn*> usableColumns(GridTable& grid) {
    QList<TZyColumn*> columns = dataColumns(grid);
    columns.removeIf([](const TZyColumn* column) {
        return !column->Visible() || column->Hiden || column->ColumnModel == EmCheckbox || column->Tag == u"Fix";
    });
    return columns;
}

QString sortFields(const GridTable& grid) {
    constexpr int lastPriority = 20;
    std::vector<const TZyColumn*> sorted;
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        // A column with priority 0 isn't sorted by, and a blank field name would leave a gap
        // between the commas.
        if (column.SortIndex >= 1 && column.SortIndex <= lastPriority && !column.FieldName.trimmed().isEmpty())
            sorted.push_back(&column);
    }
    // Priorities 2, 1, 1 for the fields A, B, C give "B,C,A".
    std::ranges::stable_sort(sorted, {}, &TZyColumn::SortIndex);
    QStringList fields;
    for (const TZyColumn* column : sorted) fields << column->FieldName.trimmed();
    return fields.join(u',');
}
