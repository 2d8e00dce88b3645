/*
 * Remembers the defaults that change with time, each with its rule, and works the rules out again
 * on request. read comes first: it keeps the form and pointers to its columns, which must outlive
 * them. renew then carries a changed result into the column's Default and the cells that still
 * show the old text, while presetPanel only puts remembered values back as panel defaults.
 */
#include "formbuilder/layout/Presets.h"

#include "catalog/Definition.h"
#include "catalog/FormInfo.h"
#include "formbuilder/layout/ColumnBuilder.h"

namespace {

bool isOnPanel(const TZyColumn& column) {  // a panel shows its default
    return column.Grid() && column.Grid()->kind() == TableKind::RecordGrid && column.RowTops() != 0;
}

}  // namespace

void Presets::read(TFormInfo& form) {
    m_form = &form;
    m_presets.clear();
    const std::shared_ptr<const Definition> stored = designOf(form);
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

bool Presets::renew(int firstRow) {
    bool areNew = false;
    for (auto& [column, rule, value] : m_presets) {
        GridTable* grid = column->Grid();
        const bool isOfRecords = grid && grid->kind() == TableKind::RecordGrid;
        const bool isAbove = isOnPanel(*column);
        // A Default that no longer equals the remembered value was set elsewhere and is left
        // alone. Panel columns are renewed only when the call starts at row 1.
        if (column->Default != value || (isAbove && firstRow != 1)) continue;
        // exchange stores the new result and hands back the old one, which the cells are compared
        // with below.
        const QString before = std::exchange(value, presetOf(*column, rule, m_form->filter));
        if (value == before) continue;
        for (int row = firstRow; isOfRecords && !isAbove && row < grid->rowCount(); ++row)
            if (grid->cell(column->index(), row) == before) grid->setCell(column->index(), row, value);
        if (!isOfRecords && column->Value() == before) column->setValue(value);
        column->Default = value;
        areNew = true;
    }
    return areNew;
}

void Presets::presetPanel() const {
    for (const Preset& preset : m_presets)
        if (isOnPanel(*preset.column)) preset.column->Default = preset.value;
}
