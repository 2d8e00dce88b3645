/*
 * Writes a record's values into one grid row: takeFields finds the column for each pair and hands
 * the value to takeStored, which turns it into what the cell shows.
 */
#include "forms/entry/commands/filling/RecordCells.h"

#include "toolkit/values/Texts.h"

void takeStored(GridTable& grid, int column, int row, const QString& stored) {
    if (column < 1) return;
    if (grid.column(column).ColumnType != EtBoolean) return grid.setCell(column, row, stored);
    // A "-" is what a ticked cell holds, so it counts as ticked too.
    grid.setCell(column, row, isTrue(stored) || stored.trimmed() == u"-" ? "-" : "");
}

void takeFields(GridTable& grid, int row, const std::vector<NamePair>& map, const TZyQuery* record) {
    for (const auto& [target, source] : map)
        takeStored(grid, grid.fieldIndex(target), row, record ? record->text(source) : QString());
}
