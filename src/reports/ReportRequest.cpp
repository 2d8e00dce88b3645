/*
 * Turns the fields of one panel of a grid into labels and values for paper, in column order,
 * leaving out those that are hidden, switched off for print or not printable as text.
 */
#include "reports/ReportRequest.h"

#include "reports/layout/ReportData.h"
#include "toolkit/table/GridTable.h"

namespace {

void addField(ReportFields& fields, const TZyColumn& column) {
    if (!column.Visible() || !column.PrintVisible || !isPrintedAsText(column)) return;
    QString caption = column.Title;  // may name the key that leads to the field, which is nothing for paper
    // With the HotKey "F2", "Name (F2)" becomes "Name".
    if (!column.HotKey.isEmpty()) caption.remove(u'(' + column.HotKey + u')');
    fields.append({caption.trimmed(), printedText(column, column.Value()), column.ColumnType == EtCurency});
}

}  // namespace

ReportFields printedFields(const GridTable& columns, int rowTops) {
    ReportFields fields;
    for (int index = 0; index < columns.columnCount(); ++index)
        if (columns.column(index).RowTops() == rowTops) addField(fields, columns.column(index));
    return fields;
}
