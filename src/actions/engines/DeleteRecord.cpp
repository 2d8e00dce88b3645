/*
 * Deletes the grid's current record from its table after a check of rights and a confirmation. The
 * database goes first, because the values for the deletion are read from the row that is then
 * removed.
 */
#include "actions/engines/DeleteRecord.h"

#include "actions/engines/Refusals.h"
#include "catalog/Definition.h"
#include "catalog/SourceQueries.h"
#include "session/Services.h"
#include "toolkit/table/GridTable.h"

bool deleteCurrentRecord(const Call& call, const QString& table, const QString& keyColumn) {
    constexpr int deleteQuestion = 1;
    if (!mayChange(call, Right::Delete) || ShowConfirmBox(deleteQuestion) != AnswerYes) return false;
    GridTable& grid = call.grid();
    const int row = grid.currentRow();
    const TZyColumn* key = grid.ColumnByName(keyColumn.trimmed());
    if (!key) key = grid.ColumnByField(keyColumn.trimmed());
    // Without a key value there is nothing to tell the record by, so nothing is deleted.
    if (!key || grid.cell(key->index(), row).trimmed().isEmpty()) return false;
    TZyQuery query(GetSourceQuery(call.form.SourceType).connection());
    query.ProDelete(table.trimmed(), grid.DualList(row), key->FieldName);
    forgetTable(table.trimmed());
    grid.DelRow(row);
    grid.CalCulateFooter();
    return true;
}
