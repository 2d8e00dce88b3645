// Rows as records: out to a record list, in from a query, and what makes a row complete.
#include "toolkit/Dates.h"
#include "toolkit/GridStore.h"
#include "toolkit/Texts.h"
#include "toolkit/ZyQuery.h"

namespace {

// Wider than what RowToDataBase writes: fkInternalCalc columns are read from the query but never
// written back.
bool isStored(const TZyColumn& column) {
    return column.FieldKind == fkData || column.FieldKind == fkInternalCalc;
}

// A ticked cell holds "-", an unticked one is empty, so RowToDataBase only asks whether there is
// text.
QString tick(bool on) {
    return on ? QStringLiteral("-") : QString();
}

// IsNull means that the column may stay empty.
bool mustBeFilled(const TZyColumn& column) {
    return !column.IsNull &&
           (column.ColumnType == EtText || column.ColumnType == EtTime || column.isNumber() || column.isDate());
}

}  // namespace

// Only columns that may not stay empty count: a row with nothing but optional texts is still
// empty. The row state in column 0 isn't looked at.
bool GridTable::IsEmptyRow(int row) const {
    for (int index = 1; index < columnCount(); ++index)
        if (!column(index).IsNull && !cell(index, row).isEmpty()) return false;
    return true;
}

bool GridTable::CanSaveRow(int row) const {
    for (int index = 1; index < columnCount(); ++index) {
        const TZyColumn& required = column(index);
        if (!mustBeFilled(required)) continue;
        // A column whose RowTops isn't 0 has one value of its own in place of a cell in each row.
        const bool outside = required.RowTops() != 0;
        const QString value = (outside ? required.Value() : cell(index, row)).trimmed();
        // In a number cell of the row "0" counts as not filled in, while a column with its own
        // value may be 0.
        if (value.isEmpty() || (!outside && required.isNumber() && value == u"0")) return false;
    }
    return true;
}

TDualList GridTable::ToDualList(int row, bool calculated) const {
    TDualList record;
    for (int index = firstColumn(); index < columnCount(); ++index) {
        const TZyColumn& field = column(index);
        // Without `calculated` only fkData fields go out, but a transposed table gives all its
        // named fields.
        const bool wanted = calculated || field.FieldKind == fkData || m_kind == TableKind::Transposed;
        if (field.FieldName.isEmpty() || !wanted) continue;
        const QString value = ownValues() ? cell(index, row) : GetByField(field.FieldName, row);
        // Only a ColumnList passes on whether the field may be empty; the other kinds pass true
        // for every field.
        record.AddItem(field.FieldName, value, field.FieldType(), m_kind != TableKind::ColumnList || field.IsNull);
    }
    return record;
}

// Takes every named column, whatever its FieldKind, and reads each value from the place where
// setDualList puts it.
TDualList GridTable::DualList(int row) const {
    TDualList record;
    for (int index = 0; index < columnCount(); ++index) {
        const TZyColumn& field = column(index);
        if (field.FieldName.isEmpty()) continue;
        record.AddItem(field.FieldName, field.RowTops() != 0 ? field.Value() : cell(index, row), field.FieldType());
    }
    return record;
}

// Writes every named column, also those the record may lack. A value outside the rows is set for
// the whole table, not just for `row`.
void GridTable::setDualList(int row, const TDualList& record) {
    for (int index = 0; index < columnCount(); ++index) {
        TZyColumn& field = column(index);
        if (field.FieldName.isEmpty()) continue;
        if (field.RowTops() != 0)
            field.setValue(record.ByName(field.FieldName));
        else
            setCell(index, row, record.ByName(field.FieldName));
    }
}

// Looks up each field's place in the query once, not for each cell. fillRow relies on the QryIndex
// left here, so both must be given the same query.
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

// `record` counts from 0, `row` from 1 below the title row. The cells are indexed unchecked, so
// the row must already have one for each bound column. An empty date takes the column's Default.
void GridTable::fillRow(const sqlserver::ResultSet& records, int record, int row, const std::vector<int>& bound) {
    std::vector<QString>& cells = m_store->rows[size_t(row)].cells;
    for (const int index : bound) {
        const TZyColumn& field = column(index);
        QString value = records.text(record, field.QryIndex).trimmed();
        if (field.ColumnType == EtBoolean)
            value = tick(isTrue(value));
        else if (field.isDate())
            value = dateFromDatabase(value.isEmpty() ? field.Default : value);
        cells[size_t(index)] = std::move(value);
    }
    // The texts went straight into the store's cells, so it is told once, when the row is
    // complete.
    m_store->rowChanged(row);
}

void GridTable::fillRecord(TZyQuery& query, bool readOnly) {
    for (int index = firstColumn(); index < columnCount(); ++index) {
        TZyColumn& field = column(index);
        if (field.FieldKind == fkData && !field.FieldName.isEmpty()) {
            const QString text = query.text(field.FieldName);
            const bool transposed = m_kind == TableKind::Transposed;
            field.m_ownValue = !transposed                     ? text
                               : field.ColumnType == EtBoolean ? tick(isTrue(text))
                               : field.isDate()                ? dateFromDatabase(text)
                                                               : text;
        }
        // Only ever adds the lock: a column that is read-only by itself stays so when the query
        // may be changed.
        if (m_kind == TableKind::ColumnList) field.ReadOnly = field.ReadOnly || readOnly;
    }
    Modify = false;
    notifyRows();
}

void GridTable::FillGrid(TZyQuery& query, bool readOnly) {
    // The rows under an open editor are about to be replaced.
    closeEditor(false);
    if (ownValues()) return fillRecord(query, readOnly);
    const int records = query.recordCount();
    if (records == 0) {
        // The title row and one blank row to type into.
        setRowCount(2);
        Clear();
        return;
    }
    const std::vector<int> bound = bindFields(query);
    // Cutting back to the title row first makes all data rows new, so no old text or state
    // survives. Three records then give four rows.
    m_store->rows.resize(1);
    m_store->rows.resize(size_t(records) + 1);
    m_store->rowsMoved();
    for (int record = 0; record < records; ++record) {
        startRow(record + 1);
        m_store->rows[size_t(record) + 1].state = {!readOnly};
        fillRow(query.rows(), record, record + 1, bound);
    }
    query.last();
    placeCursor(1, m_row);
    Modify = false;
    notifyRows();
    if (columnCount() > 0) CalCulateFooter();
}

void GridTable::DataBaseToRow(TZyQuery& query, int row) {
    if (ownValues()) return fillRecord(query, false);
    // recNo counts from 1, and 0 means that there is no current record; the row then keeps its
    // texts.
    if (query.recNo() == 0 || !m_store->hasRow(row)) return;
    fillRow(query.rows(), query.recNo() - 1, row, bindFields(query));
    notifyRows();
}

void GridTable::RowToDataBase(TZyQuery& query, int row) const {
    for (int index = 1; index < columnCount(); ++index) {
        const TZyColumn& field = column(index);
        if (field.FieldKind != fkData || !query.canModify(field.FieldName)) continue;
        const QString value = cell(index, row);
        // "-" is stored as "1" and an empty tick as "0"; other texts go out as the cell holds
        // them.
        query.setField(field.FieldName, field.ColumnType == EtBoolean ? QString::number(!value.isEmpty()) : value);
    }
}
