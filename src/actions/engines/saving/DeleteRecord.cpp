/*
 * Deletes the record behind the current row, and on request the records of a second table with the
 * same key. Everything that can stop the deletion comes before the transaction; the grid row goes
 * only after the commit, so the screen never runs ahead of the database.
 */
#include "actions/engines/saving/DeleteRecord.h"

#include "actions/engines/loading/SelectClauses.h"
#include "actions/engines/rows/CurrentRow.h"
#include "actions/engines/saving/ClosedVouchers.h"
#include "actions/engines/saving/WriteRows.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Texts.h"

bool deleteCurrentRecord(const Call& call, const QString& table, const QString& keyColumn, const Deletion& how) {
    constexpr int deleteQuestion = 1;
    GridTable& grid = call.grid();
    if (!isRowOnShow(grid) || !mayWrite(call, table, Right::Delete)) return false;
    if (ShowConfirmBox(deleteQuestion) != AnswerYes) return false;
    const int row = grid.currentRow();
    const TZyColumn* key = grid.ColumnByName(keyColumn.trimmed());
    // The display name has priority; the field name is tried only when no column bears that name.
    if (!key) key = grid.ColumnByField(keyColumn.trimmed());
    if (!key || grid.cell(key->index(), row).trimmed().isEmpty()) return false;
    TZyQuery query = sourceQuery(call.form);
    TDualList record;
    const QString field = how.storedField.isEmpty() ? key->FieldName : how.storedField;
    const QString value = grid.cell(key->index(), row).trimmed();
    // The value goes in as text, since the stored field may be a text.
    record.AddItem(field, key->isNumber() ? StripSeparators(value) : value);
    // Lines of vouchers have a further guard besides the user's right: each voucher that holds
    // such a line must be open to change.
    if (sameName(bareTable(table), u"Documents") && !mayChangeLines(call, sql("%i=%s", field, value))) return false;
    sqlserver::Transaction transaction(*query.connection());
    // Both deletions use the same field and value, so the second table must have the key under
    // that field name. An empty second name is skipped.
    for (const QString& name : {bareTable(table), how.secondTable.trimmed()}) {
        if (name.isEmpty()) continue;
        query.ProDelete(name, record, field);
    }
    transaction.commit();
    grid.DelRow(row);
    grid.CalCulateFooter();
    return true;
}
