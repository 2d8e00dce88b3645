/*
 * Turns the records a query still has into rows at the end of a grid. The columns are bound to
 * fields once, before a row is taken, and the same bindings then fill a row per record. Reading
 * starts at the query's current record and leaves the query at its end.
 */
#include "actions/engines/AppendRecords.h"

#include "actions/engines/LastRow.h"
#include "toolkit/values/Texts.h"

namespace {

struct Binding {
    int column, field;
    bool multiplied, isTick;
};

// Column 0 is left out. A calculated column named PriceD1 loses its last two characters and so
// shows the field Price, without the factor.
std::vector<Binding> bindColumns(const GridTable& grid, const TZyQuery& records, const AppendRule& rule) {
    std::vector<Binding> bound;
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString name = column.FieldName.trimmed();
        const bool isTick = column.ColumnType == EtBoolean;
        if (column.FieldKind == fkData && !name.isEmpty())
            bound.push_back(
                {index, records.fieldIndex(name), rule.multiplied.contains(name, Qt::CaseInsensitive), isTick});
        else if (column.FieldKind == fkCalculated && name.endsWith(u"D1"))
            bound.push_back({index, records.fieldIndex(name.chopped(2)), false, isTick});
    }
    return bound;
}

QString cellText(const QString& stored, const Binding& binding, Amount factor) {
    // Multiplying comes before the tick test: a stored 12 with a factor of 3 shows 36.
    if (binding.multiplied) return (Amount(CleanTextToReal(stored)) * factor).text();
    if (binding.isTick) return isTrue(stored) || stored == u"-" ? QStringLiteral("-") : QString();
    return stored;
}

}  // namespace

void appendRecords(GridTable& grid, TZyQuery& records, const AppendRule& rule) {
    // Without records the grid must not be marked as modified.
    if (records.atEnd()) return;
    const std::vector<Binding> bound = bindColumns(grid, records, rule);
    for (; !records.atEnd(); records.next()) {
        const int row = takeRowAtEnd(grid);
        for (const Binding& binding : bound)
            grid.setCell(binding.column, row, cellText(records.text(binding.field), binding, rule.factor));
    }
    grid.Modify = true;
    grid.CalCulateFooter();
}
