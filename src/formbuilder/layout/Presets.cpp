#include "formbuilder/layout/Presets.h"

#include "catalog/Definition.h"
#include "catalog/FormInfo.h"
#include "formbuilder/layout/ColumnBuilder.h"

void Presets::read(TFormInfo& form) {
    m_form = &form;
    m_presets.clear();
    const std::shared_ptr<const Definition> stored = definition(form.ObjectId);
    if (!stored) return;
    for (const TDualList& row : stored->rows) {
        const QString className = row.ByName(u"ClassName"), field = row.ByName(u"FieldName"),
                      rule = row.ByName(u"DefaultRow");
        TZyColumn* column = className == u"MainRow" ? form.MasterColumn.ColumnByField(field)
                            : className == u"Row"   ? form.Grid->ColumnByField(field)
                                                    : nullptr;
        if (column && changesWithTime(*column, rule)) m_presets.push_back({column, rule, column->Default});
    }
}

void Presets::renew() {
    for (auto& [column, rule, value] : m_presets) {
        if (column->Default != value) continue;
        const QString before = std::exchange(value, presetOf(*column, rule, m_form->filter));
        if (value == before) continue;
        GridTable* grid = column->Grid();
        const bool isInRows = grid && grid->kind() == TableKind::RecordGrid && column->RowTops() == 0;
        for (int row = 1; isInRows && row < grid->rowCount(); ++row)
            if (grid->cell(column->index(), row) == before) grid->setCell(column->index(), row, value);
        if (!isInRows && column->Value() == before) column->setValue(value);
        column->Default = value;
    }
}
