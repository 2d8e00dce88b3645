// Columns become controls: the panels of a window are filled, sized and shown.
#include "formbuilder/layout/FormBuilders.h"

#include "catalog/Definition.h"
#include "catalog/FormInfo.h"
#include "formbuilder/editors/FieldSheet.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/layout/Captions.h"
#include "formbuilder/layout/PlanLayout.h"
#include "session/Session.h"
#include "toolkit/grids/ZyVelmoraGrid.h"

#include <algorithm>

namespace {

// Panels in the order of PanelPlace.
std::array<QWidget*, panelCount> inOrder(const FormPanels& panels) {
    return {panels.masterTop, panels.gridTop, panels.gridBottom, panels.masterBottom};
}

// Works in two passes, because the panels are to line up: the first fills each sheet and gathers
// the largest measures, the second arranges them all with these. A panel that the window lacks is
// skipped together with its fields.
void fillPanels(const FormLayout& layout, const FormPanels& panels, bool leftToRight) {
    std::array<FieldSheet*, panelCount> sheets{};
    int width = 0;
    FieldCells cells;
    for (int place = 0; place < panelCount; ++place) {
        QWidget* panel = inOrder(panels)[size_t(place)];
        const std::vector<PlacedField>& fields = layout.panels[size_t(place)];
        if (!panel) continue;
        panel->setVisible(!fields.empty());
        if (fields.empty()) continue;
        // The panel is the sheet's parent and owns it; the next build removes it through
        // DestroyChildControls.
        FieldSheet* sheet = sheets[size_t(place)] = new FieldSheet(panel, leftToRight);
        for (const PlacedField& field : fields)
            if (field.column->Visible())
                sheet->add(createFieldControls(*field.column, sheet, field.index, FieldUse::Header, field.problem));
        width = std::max(width, sheet->designedWidth());
        const FieldCells needed = sheet->neededCells();
        // Each measure is taken on its own: sheets that need 3 cells with labels of 80 and 2 cells
        // with labels of 120 all get 3 and 120.
        cells = {std::max(cells.count, needed.count), std::max(cells.labelWidth, needed.labelWidth)};
    }
    for (FieldSheet* sheet : sheets) {
        if (!sheet) continue;
        sheet->setCells(cells);
        sheet->arrange(width);
        // The height is known only after cells and width are set, so this comes last.
        sheet->parentWidget()->setFixedHeight(sheet->neededHeight());
        sheet->show();
    }
}

FormLayout buildForm(const LayoutFamily& family, TFormInfo& form, const FormPanels& panels, const TEventEdit& handler) {
    // The old controls go first, since they were made for columns that buildColumns is about to
    // clear.
    for (QWidget* panel : inOrder(panels)) DestroyChildControls(panel);
    FormLayout layout = buildColumns(family, readDefinition(family, designOf(form)), &form, *form.Grid, handler);
    fillPanels(layout, panels, form.Alignment == QLatin1String("LeftToRight"));
    if (auto* grid = qobject_cast<TZyVelmoraGrid*>(panels.grid)) grid->setDefaultRowHeight(form.RowHeight);
    // The grid is shown only if at least one column stayed in it instead of going to a panel.
    if (panels.grid) panels.grid->setVisible(layout.gridShown);
    return layout;
}

}  // namespace

FormLayout BuildFormLayout(TFormInfo& form, const FormPanels& panels, const TEventEdit& handler) {
    return buildForm(Family::form, form, panels, handler);
}

FormLayout BuildDataEntryLayout(TFormInfo& form, const FormPanels& panels, const TEventEdit& handler) {
    FormLayout layout = buildForm(Family::dataEntry, form, panels, handler);
    // Needs the finished columns, so the plan comes after the panels.
    buildPlan(form, panels.plan, layout.gridColumns);
    return layout;
}

FormLayout BuildTabFormLayout(TFormInfo& form, const FormPanels& panels, const TEventEdit& handler) {
    FormLayout layout = buildForm(Family::tabbedList, form, panels, handler);
    // These include fields that went to a panel above or below the grid. Their controls exist
    // already, so a change here comes too late for how they were created.
    for (const PlacedField& field : layout.gridColumns) {
        TZyColumn& column = *field.column;
        if (column.ColumnModel == EmPtogress) column.ColumnModel = EmCheckbox;
        // A column of width 0 is hidden and has no say in the sorting. Of the others, the last
        // with a SortIndex decides: 1 means ascending, any other number descending.
        if (column.Width == 0)
            column.setVisible(false);
        else if (column.SortIndex != 0)
            layout.descending = column.SortIndex != 1;
    }
    return layout;
}

FormLayout BuildListGridColumns(TFormInfo& form, const TEventEdit& handler) {
    return buildColumns(Family::list, readDefinition(Family::list, designOf(form)), &form, *form.Grid, handler);
}

// Gives no answer, so a problem in the definition shows only as the mark that buildColumns puts
// before a column's title.
void BuildRowHGridColumns(TFormInfo& form, GridTable& items, GridTable* groups, const TEventEdit& handler) {
    buildColumns(Family::items, readDefinition(Family::items, designOf(form)), &form, items, handler);
    if (!groups) return;
    const RawDefinition definition = readDefinition(Family::itemGroups, designOf(form));
    // buildColumns would add a row number even to an empty definition; clearing instead leaves the
    // group grid without any column.
    if (!definition.gridColumns.empty())
        buildColumns(Family::itemGroups, definition, &form, *groups, handler);
    else
        groups->clearColumns();
}

QString BuildVerifyGridColumns(GridTable& left, GridTable& right, const TFormInfo& form, const TEventEdit& handler) {
    const auto build = [&](const LayoutFamily& family, GridTable& grid) {
        // Without a form, header fields are left alone and tokens in look-up conditions stay as
        // they are. The columns are answered by value, which keeps them alive while the loops
        // below run over them.
        return buildColumns(family, readDefinition(family, designOf(form)), nullptr, grid, handler).gridColumns;
    };
    QStringList caption;
    for (const PlacedField& field : build(Family::verifyLeft, left))
        if (field.column->Mahiat == maVerify) caption << QLatin1Char('[') + field.column->Title + QLatin1Char(']');
    QString text = caption.join(QLatin1Char(' '));
    // Each title goes in front, so the right grid's come out in reverse: left A, B and right C, D
    // give "[D]  [C]  [A] [B]".
    for (const PlacedField& field : build(Family::verifyRight, right))
        if (field.column->Mahiat == maVerify)
            text = QLatin1Char('[') + field.column->Title + QLatin1Char(']') +
                   (text.isEmpty() ? QString() : QStringLiteral("  ") + text);
    return text;
}
