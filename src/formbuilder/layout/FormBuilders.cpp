// Columns become controls: the panels of a window are filled, sized and shown.
#include "formbuilder/layout/FormBuilders.h"

#include "catalog/FormInfo.h"
#include "formbuilder/editors/FieldSheet.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/layout/Captions.h"
#include "formbuilder/layout/PlanLayout.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "toolkit/grids/ZyVelmoraGrid.h"

#include <algorithm>

namespace {

// Their order is that of PanelPlace.
std::array<QWidget*, panelCount> inOrder(const FormPanels& panels) {
    return {panels.masterTop, panels.gridTop, panels.gridBottom, panels.masterBottom};
}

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
        FieldSheet* sheet = sheets[size_t(place)] = new FieldSheet(panel, leftToRight);
        for (const PlacedField& field : fields)
            if (field.column->Visible())
                sheet->add(createFieldControls(*field.column, sheet, field.index, FieldUse::Header, field.problem));
        width = std::max(width, sheet->designedWidth());
        const FieldCells needed = sheet->neededCells();
        cells = {std::max(cells.count, needed.count), std::max(cells.labelWidth, needed.labelWidth)};
    }
    for (FieldSheet* sheet : sheets) {
        if (!sheet) continue;
        sheet->setCells(cells);
        sheet->arrange(width);
        sheet->parentWidget()->setFixedHeight(sheet->neededHeight());
        sheet->show();
    }
}

FormLayout buildForm(const LayoutFamily& family, TFormInfo& form, const FormPanels& panels, const TEventEdit& handler) {
    for (QWidget* panel : inOrder(panels)) DestroyChildControls(panel);
    FormLayout layout = buildColumns(family, readDefinition(family, form.ObjectId), &form, *form.Grid, handler);
    fillPanels(layout, panels, form.Alignment == QLatin1String("LeftToRight"));
    if (auto* grid = qobject_cast<TZyVelmoraGrid*>(panels.grid)) grid->setDefaultRowHeight(form.RowHeight);
    if (panels.grid) panels.grid->setVisible(layout.gridShown);
    return layout;
}

void setFont(FontSpec& font, const TDualList& row, const QString& prefix) {
    const QString name = row.ByName(prefix + QStringLiteral("FontName"));
    if (!name.isEmpty()) font.name = name;
    font.size = row.ByName(prefix + QStringLiteral("FontSize")).toInt();
    font.color = row.ByName(prefix + QStringLiteral("FontColor")).toInt();
    setFontStyle(font, row.ByName(prefix + QStringLiteral("FontStyle")));
}

DataGridColumn dataColumn(const TDualList& row, bool storedTicks) {
    DataGridColumn column;
    if (!isSet(Marker::FirstLanguageCaptions))
        column.title = row.ByName(QStringLiteral("RowCaption%1").arg(session().CurrentLanguageId));
    if (column.title.isEmpty()) column.title = row.ByName(u"RowCaption");
    column.width = row.ByName(u"RowWidth").toInt();
    const QString alignment = row.ByName(u"Alignment");
    if (alignment == QLatin1String("tacenter")) column.alignment = taCenter;
    const bool fromLeft = row.ByName(u"RowType") == u"EtText" && session().BiDiModeText == u"LeftToRight";
    if (alignment == QLatin1String("taright")) column.alignment = fromLeft ? taLeftJustify : taRightJustify;
    setFont(column.titleFont, row, QStringLiteral("Title"));

    const QString model = row.ByName(u"Model");
    if (model == QLatin1String("EmCheckbox")) {  // the window's own ticks
        column.cell = DataCell::Check;
        column.bound = false;
        column.checkedText = QStringLiteral("Y");
        column.uncheckedText = QStringLiteral("N");
        return column;
    }
    column.fieldName = row.ByName(u"FieldName");
    column.displayName = row.ByName(u"TitleName");
    if (storedTicks && model == QLatin1String("EmPtogress")) {
        column.cell = DataCell::Check;
        column.checkedText = QStringLiteral("True");
        column.uncheckedText = QStringLiteral("False");
    } else {
        setFont(column.font, row, QString());
    }
    return column;
}

DataGridLayout dataColumns(int objectId, const QString& className, bool storedTicks) {
    DataGridLayout layout;
    layout.columns.emplace_back().width = 20;
    if (const std::shared_ptr<const Definition> stored = definition(objectId))
        for (const TDualList& row : stored->rows)
            if (row.ByName(u"ClassName").trimmed() == className) layout.columns.push_back(dataColumn(row, storedTicks));
    return layout;
}

// What the record columns say about the columns of the table beside them.
void pairColumns(DataGridLayout& dataGrid, const std::vector<PlacedField>& fields) {
    for (size_t index = 0; index < fields.size() && index + 1 < dataGrid.columns.size(); ++index) {
        TZyColumn& column = *fields[index].column;
        DataGridColumn& shown = dataGrid.columns[index + 1];
        if (column.ColumnModel == EmPtogress) column.ColumnModel = EmCheckbox;
        if (shown.width == 0) {
            column.setVisible(false);
        } else if (column.SortIndex != 0) {
            dataGrid.sortColumn = int(index) + 1;
            dataGrid.ascending = column.SortIndex == 1;
        }
        if (column.FieldKind == fkCalculated) {
            shown.bound = false;
            shown.name = std::exchange(shown.fieldName, {});
            shown.displayName.clear();
            shown.cell = DataCell::Text;
        }
        if (shown.cell != DataCell::Check && (column.ColumnType == EtNumber || column.ColumnType == EtCurency))
            shown.cell = DataCell::Number;
    }
}

}  // namespace

FormLayout BuildFormLayout(TFormInfo& form, const FormPanels& panels, const TEventEdit& handler) {
    return buildForm(Family::form, form, panels, handler);
}

FormLayout BuildDataEntryLayout(TFormInfo& form, const FormPanels& panels, const TEventEdit& handler) {
    FormLayout layout = buildForm(Family::dataEntry, form, panels, handler);
    buildPlan(form, panels.plan, layout.gridColumns);
    return layout;
}

FormLayout BuildTabFormLayout(TFormInfo& form, DataGridLayout& dataGrid, const FormPanels& panels,
                              const TEventEdit& handler) {
    FormLayout layout = buildForm(Family::tabbedList, form, panels, handler);
    dataGrid = dataColumns(form.ObjectId, QStringLiteral("Row"), true);
    pairColumns(dataGrid, layout.gridColumns);
    return layout;
}

DataGridLayout BuildDBGridColumns(const TFormInfo& form) {
    return dataColumns(form.ObjectId, QStringLiteral("RowH"), false);
}

FormLayout BuildListGridColumns(TFormInfo& form, const TEventEdit& handler) {
    return buildColumns(Family::list, readDefinition(Family::list, form.ObjectId), &form, *form.Grid, handler);
}

void BuildRowHGridColumns(TFormInfo& form, GridTable& items, GridTable* groups, const TEventEdit& handler) {
    buildColumns(Family::items, readDefinition(Family::items, form.ObjectId), &form, items, handler);
    if (!groups) return;
    const RawDefinition definition = readDefinition(Family::itemGroups, form.ObjectId);
    if (!definition.gridColumns.empty())
        buildColumns(Family::itemGroups, definition, &form, *groups, handler);
    else
        groups->clearColumns();
}

QString BuildVerifyGridColumns(GridTable& left, GridTable& right, int objectId, const TEventEdit& handler) {
    const auto build = [&](const LayoutFamily& family, GridTable& grid) {
        return buildColumns(family, readDefinition(family, objectId), nullptr, grid, handler).gridColumns;
    };
    QStringList caption;
    for (const PlacedField& field : build(Family::verifyLeft, left))
        if (field.column->Mahiat == maVerify) caption << QLatin1Char('[') + field.column->Title + QLatin1Char(']');
    QString text = caption.join(QLatin1Char(' '));
    for (const PlacedField& field : build(Family::verifyRight, right))
        if (field.column->Mahiat == maVerify)
            text = QLatin1Char('[') + field.column->Title + QLatin1Char(']') +
                   (text.isEmpty() ? QString() : QStringLiteral("  ") + text);
    return text;
}
