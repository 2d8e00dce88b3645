/*
 * Looks each key up by name before adding it, so a repeated call adds nothing; one key goes to the
 * header, two to the grid.
 */
#include "formbuilder/layout/PostingKeys.h"

namespace {

void addHidden(GridTable& table, const QString& name) {
    if (table.nameIndex(name) >= 0) return;
    TZyColumn& column = table.addColumn();
    column.FieldName = name;
    column.DisplayName = name;
    column.Hiden = true;
    column.setVisible(false);
    table.columnsChanged();
}

}  // namespace

void AddPostingKeyColumns(TZyColumnList& header, GridTable& grid) {
    addHidden(header, "RasidNum");
    addHidden(grid, "ColumnNum");
    addHidden(grid, "UserId");
}
