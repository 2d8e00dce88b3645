/*
 * Turns query records into grid rows in two steps. The copier first settles which field feeds
 * which column, then copyTo runs through these bindings for whatever record the query stands on,
 * so a long result looks up its field names once. The copier keeps references to the grid and the
 * query, and both must outlive it.
 */
#include "actions/engines/loading/AppendRecords.h"

#include "actions/engines/rows/EditMark.h"
#include "actions/engines/rows/LastRow.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

RecordCopier::RecordCopier(GridTable& grid, const TZyQuery& records, const AppendRule& rule)
    : m_grid(grid), m_records(records), m_factor(rule.factor) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString name = column.FieldName.trimmed();
        const bool isData = column.FieldKind == fkData || (rule.asLoaded && column.FieldKind == fkInternalCalc);
        if (!isData && !(column.FieldKind == fkCalculated && name.endsWith(u"D1"))) continue;
        // A calculated column "KalaD1" reads the field "Kala"; fieldFor may still replace that
        // name or, with an empty one, leave the column out.
        QString field = isData ? name : name.chopped(2);
        if (rule.fieldFor) field = rule.fieldFor(column, field);
        if (field.isEmpty()) continue;
        m_bound.push_back({index, records.fieldIndex(field),
                           isData && rule.multiplied.contains(name, Qt::CaseInsensitive),
                           column.ColumnType == EtBoolean, isData && rule.asLoaded && column.isDate()});
    }
}

QString RecordCopier::cellText(const Binding& binding) const {
    const QString stored = m_records.text(binding.field);
    // Multiplying comes first, so a multiplied column isn't treated as a tick or a date: 3 with
    // factor 2 gives 6.
    if (binding.multiplied) return (amountOrZero(stored) * m_factor).text();
    if (binding.isTick) return isTrue(stored) || stored == u"-" ? QStringLiteral("-") : QString();
    // An empty mask would be saved as a date.
    return binding.isDate && !stored.trimmed().isEmpty() ? NormalizeMaskedDateText(stored) : stored;
}

void RecordCopier::copyTo(int row) const {
    for (const Binding& binding : m_bound) m_grid.setCell(binding.column, row, cellText(binding));
    m_grid.Modify = true;
}

void appendRecord(GridTable& grid, const RecordCopier& copier) {
    const int row = takeRowAtEnd(grid);
    copier.copyTo(row);
    markEdited(grid, row);
}

void appendRecords(GridTable& grid, TZyQuery& records, const AppendRule& rule) {
    // An empty result ends here, before the copier looks up a field, and leaves rows and footer as
    // they are.
    if (records.atEnd()) return;
    const RecordCopier copier(grid, records, rule);
    for (; !records.atEnd(); records.next())
        if (!rule.isWanted || rule.isWanted()) appendRecord(grid, copier);
    grid.CalCulateFooter();
}
