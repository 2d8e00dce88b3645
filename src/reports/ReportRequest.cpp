#include "reports/ReportRequest.h"

#include "formbuilder/layout/FormLayout.h"
#include "reports/layout/ReportData.h"

namespace {

void addField(ReportFields& fields, const TZyColumn& column) {
    if (!column.Visible() || !column.PrintVisible || !isPrintedAsText(column)) return;
    fields.append({column.Title.trimmed(), printedText(column, column.Value()), column.ColumnType == EtCurency});
}

}  // namespace

ReportFields printedFields(const std::vector<PlacedField>& panel) {
    ReportFields fields;
    for (const PlacedField& field : panel)
        if (field.column) addField(fields, *field.column);
    return fields;
}

ReportFields printedFields(const GridTable& columns, int rowTops) {
    ReportFields fields;
    for (int index = 0; index < columns.columnCount(); ++index)
        if (columns.column(index).RowTops() == rowTops) addField(fields, columns.column(index));
    return fields;
}
