// Rows out of the records of a query, and back into them.
#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/GridStore.h"
#include "toolkit/table/TickText.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

bool isStored(const TZyColumn& column) {
    return column.FieldKind == fkData || column.FieldKind == fkInternalCalc;
}

QString tick(bool on) {
    return on ? QStringLiteral("-") : QString();
}

}  // namespace

// Looks up the fields once for all records and leaves each place in QryIndex. fillRow must
// therefore get records of the same query that was bound last.
std::vector<int> GridTable::bindFields(const TZyQuery& query) {
    std::vector<int> bound;
    for (int index = 1; index < columnCount(); ++index) {
        TZyColumn& field = column(index);
        if (!isStored(field) || field.FieldName.isEmpty()) continue;
        field.QryIndex = query.fieldIndex(field.FieldName);
        bound.push_back(index);
    }
    return bound;
}

void GridTable::fillRow(const sqlserver::ResultSet& records, int record, int row, const std::vector<int>& bound) {
    QStringList& cells = m_store->cells(size_t(row));
    for (const int index : bound) {
        const TZyColumn& field = column(index);
        QString value = records.text(record, field.QryIndex).trimmed();
        if (field.ColumnType == EtBoolean)
            value = tick(isTrue(value));
        else if (field.isDate())
            value = dateFromDatabase(value.isEmpty() ? field.Default : value);
        else
            codeForName(field, value);
        cells[index] = std::move(value);
    }
}

void GridTable::fillRecord(TZyQuery& query, bool readOnly) {
    for (int index = firstColumn(); index < columnCount(); ++index) {
        TZyColumn& field = column(index);
        if (field.FieldKind == fkData && !field.FieldName.isEmpty()) {
            const QString text = query.text(field.FieldName);
            const bool transposed = m_kind == TableKind::Transposed;
            // Only a transposed table converts flags and dates; the other kinds keep the text of
            // the query as it is.
            field.m_ownValue = !transposed                     ? text
                               : field.ColumnType == EtBoolean ? tick(isTrue(text))
                               : field.isDate()                ? dateFromDatabase(text)
                                                               : text;
        }
        // A column that is read-only already stays so, even if the record may be changed.
        if (m_kind == TableKind::ColumnList) field.ReadOnly = field.ReadOnly || readOnly;
    }
    Modify = false;
    notifyRows();
}

void GridTable::FillGrid(TZyQuery& query, bool readOnly) {
    closeEditor(false);
    if (ownValues()) return fillRecord(query, readOnly);
    const int records = query.recordCount();
    if (records == 0) {
        // Two rows remain, the title row and one empty row to type in.
        m_store->rows.resize(2);  // without the script of a cell that is gone
        m_store->rowsMoved();
        Clear();
        placeCursor(1, 1);
        return updateTotals();
    }
    const std::vector<int> bound = bindFields(query);
    // Row 0 is the title row, so record 0 goes to row 1 and the list is one longer than the
    // records.
    m_store->rows.resize(size_t(records) + 1);
    for (int record = 0; record < records; ++record) {
        startRow(record + 1);
        m_store->rows[size_t(record) + 1].state = {!readOnly};
        fillRow(query.rows(), record, record + 1, bound);
    }
    m_store->rowsMoved();
    query.last();
    placeCursor(1, m_row);
    // Cleared after the rows are filled and the cursor is placed, so that filling doesn't count as
    // a change.
    Modify = false;
    notifyRows();
    if (columnCount() > 0) CalCulateFooter();
}

void GridTable::DataBaseToRow(TZyQuery& query, int row) {
    if (ownValues()) return fillRecord(query, false);
    // Record numbers start at 1, and 0 means that there is no current record; number 1 reads
    // record 0 below.
    if (query.recNo() == 0 || !m_store->hasRow(row)) return;
    fillRow(query.rows(), query.recNo() - 1, row, bindFields(query));
    m_store->rowChanged(row);
    notifyRows();
}

void GridTable::RowToDataBase(TZyQuery& query, int row) const {
    for (int index = 1; index < columnCount(); ++index) {
        const TZyColumn& field = column(index);
        // Narrower than bindFields: fkInternalCalc columns are read from the query but not written
        // back, nor are fields that the query can't modify.
        if (field.FieldKind != fkData || field.FieldName.isEmpty() || !query.canModify(field.FieldName)) continue;
        const QString value = cell(index, row);
        // A flag is written as "1" or "0"; other values go as the cell holds them.
        query.setField(field.FieldName,
                       field.ColumnType == EtBoolean ? QString::number(!tickText(value).isEmpty()) : value);
    }
}
