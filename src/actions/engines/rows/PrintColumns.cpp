#include "actions/engines/rows/PrintColumns.h"

#include "formbuilder/layout/DefinitionFields.h"
#include "toolkit/table/ColumnProperties.h"
#include "toolkit/values/Texts.h"

#include <QSet>

namespace {

void takeStyle(FontSpec& font, const QString& style) {
    if (style != u"Bold" && style != u"Italic" && style != u"Underline") return;
    font.bold = style == u"Bold";
    font.italic = style == u"Italic";
    font.underline = style == u"Underline";
}

void takePrintColumn(TZyColumn& column, const TDualList& stored) {
    for (const DefinitionField& field : definitionFields) {
        const QString name = QString::fromLatin1(field.rowColumn), text = stored.ByName(name).trimmed();
        if (!name.startsWith(u"Print") || !field.property || text.isEmpty()) continue;
        columnProperty(QString::fromLatin1(field.property))->setText(column, text);
    }
    takeStyle(column.PrintFont, stored.ByName(u"PrintFieldFontStyle").trimmed());
    takeStyle(column.PrintTitleFont, stored.ByName(u"PrintTitleFontStyle").trimmed());
}

}  // namespace

bool onlyFilters(const TDualList& column) {
    return !isTrue(column.ByName(u"RowVisible")) && !isTrue(column.ByName(u"PrintVisible")) &&
           column.ByName(u"Frame") == u"fkCalculated" && column.ByName(u"Mahiat") != u"maNone";
}

void takePrintColumns(GridTable& grid, const Definition& saved) {
    QSet<TZyColumn*> taken;  // the row of a filter's field has the name of the column that it filters
    for (const TDualList& row : saved.rows) {
        if (!sameName(row.ByName(u"ClassName").trimmed(), u"Row")) continue;
        TZyColumn* column = grid.ColumnByField(row.ByName(u"FieldName").trimmed());
        if (!column || taken.contains(column)) continue;
        taken += column;
        takePrintColumn(*column, row);
    }
}
