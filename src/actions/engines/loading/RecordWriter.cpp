#include "actions/engines/loading/RecordWriter.h"

#include "sqlserver/ResultWriter.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

bool isStored(const TZyColumn& column) {
    return (column.FieldKind == fkData || column.FieldKind == fkInternalCalc) && !column.FieldName.trimmed().isEmpty();
}

QStringList storedFields(const GridTable& grid) {
    QStringList fields;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (isStored(grid.column(index))) fields << grid.column(index).FieldName;
    return fields;
}

RecordWriter::RecordWriter(GridTable& grid, const TZyQuery& query)
    : m_grid(grid), m_records(query.rows()), m_tick(grid.fieldIndex(u"Selected")) {
    for (int index = 1; index < grid.columnCount(); ++index)
        if (const TZyColumn& column = grid.column(index); isStored(column))
            m_bindings.push_back({&column, query.fieldIndex(column.FieldName.trimmed())});
}

void RecordWriter::write(int record, int row) {
    m_grid.setRowState(row, {});
    m_grid.setShown(m_tick, row, {});
    for (Binding& binding : m_bindings) {
        if (m_last < 0 || !sqlserver::ResultWriter::shareText(m_records, record, m_last, binding.field))
            read(binding, record);
        if (binding.column->isCombo())
            m_grid.setCell(binding.column->index(), row, binding.last);
        else
            m_grid.setShown(binding.column->index(), row, binding.last);
    }
    m_last = record;
}

void RecordWriter::read(Binding& binding, int record) const {
    const TZyColumn& column = *binding.column;
    QString text = m_records.text(record, binding.field).trimmed();
    if (column.ColumnType == EtBoolean)
        text = isTrue(text) || text == u"-" || text == u"*" ? QStringLiteral("-") : QString();
    else if (column.isDate() && !text.isEmpty())  // an empty mask would be saved as a date
        text = NormalizeMaskedDateText(text);
    if (text != binding.last) binding.last = std::move(text);  // equal neighbours share one text
}
