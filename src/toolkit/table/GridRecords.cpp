// Rows as record lists, and what makes a row complete.
#include "toolkit/table/GridTable.h"
#include "toolkit/table/RequiredColumns.h"
#include "toolkit/table/TickText.h"

namespace {

// An empty text passes too, since all_of holds when there is no letter to test; the caller
// therefore asks for isEmpty() on its own.
bool readsZero(const QString& number) {  // "0", "00", "0.0", "."
    return std::ranges::all_of(number, [](QChar letter) { return letter == u'0' || letter == u'.'; });
}

}  // namespace

// IsNull marks a column that may stay empty. Columns of other editor types, such as EtBoolean, are
// not demanded even when IsNull is off.
bool mustBeFilled(const TZyColumn& column) {
    return !column.IsNull &&
           (column.ColumnType == EtText || column.ColumnType == EtTime || column.isNumber() || column.isDate());
}

bool GridTable::IsEmptyRow(int row) const {
    // Column 0 is left out because it holds the row's state. Unlike unfilledColumn, this neither
    // trims nor looks at the editor type, so a single blank already makes the row non-empty.
    for (int index = 1; index < columnCount(); ++index)
        if (!column(index).IsNull && !cell(index, row).isEmpty()) return false;
    return true;
}

// Gives the first gap in column order, or null when the row is complete. The pointer leads into
// the table and lasts as long as that column.
const TZyColumn* unfilledColumn(const GridTable& table, int row) {
    for (int index = 1; index < table.columnCount(); ++index) {
        const TZyColumn& required = table.column(index);
        if (!mustBeFilled(required)) continue;
        // A column with RowTops() other than 0 has one value of its own instead of one per row. A
        // number "0.0" counts as missing in a row's cell but as filled in such a column.
        const bool outside = required.RowTops() != 0;
        const QString value = (outside ? required.Value() : table.cell(index, row)).trimmed();
        if (value.isEmpty() || (!outside && required.isNumber() && readsZero(value))) return &required;
    }
    return nullptr;
}

bool GridTable::CanSaveRow(int row) const {
    return !unfilledColumn(*this, row);
}

TDualList GridTable::ToDualList(int row, bool calculated) const {
    TDualList record;
    for (int index = firstColumn(); index < columnCount(); ++index) {
        const TZyColumn& field = column(index);
        const bool wanted = calculated || field.FieldKind == fkData || m_kind == TableKind::Transposed;
        if (field.FieldName.isEmpty() || !wanted) continue;
        // Rows are read through the field name, so two columns sharing a name both yield the value
        // of the column that fieldIndex finds.
        const QString value = ownValues() ? cell(index, row) : GetByField(field.FieldName, row);
        record.AddItem(field.FieldName, field.ColumnType == EtBoolean ? tickText(value) : value, field.FieldType(),
                       m_kind != TableKind::ColumnList || field.IsNull);
    }
    return record;
}

TDualList GridTable::DualList(int row) const {
    TDualList record;
    for (int index = 0; index < columnCount(); ++index) {
        const TZyColumn& field = column(index);
        if (field.FieldName.isEmpty()) continue;
        record.AddItem(field.FieldName, field.RowTops() != 0 ? field.Value() : cell(index, row), field.FieldType());
    }
    return record;
}
