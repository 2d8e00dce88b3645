// Columns and places of every family of windows.
#include "formbuilder/layout/FormLayout.h"

#include "catalog/FormInfo.h"
#include "formbuilder/layout/Captions.h"
#include "formbuilder/layout/ColumnBuilder.h"
#include "formbuilder/layout/ColumnRole.h"
#include "session/Session.h"
#include "session/Texts.h"

namespace {

// Has to be the first column of its grid: scanColumnsOf starts behind index 0, and uniqueColumnsOf
// drops it.
void addRowNumberColumn(GridTable& grid, int width) {
    TZyColumn& column = grid.addColumn();
    column.Title = Phrase{u"ردیف", u"Row", u"م"};
    column.Font = FontSpec{.name = session().ProgramFontName, .size = 10, .bold = true};
    column.Alignment = taCenter;
    column.Width = width;
}

TGroupColumn group(const RawGroup& raw) {
    TGroupColumn result;
    result.Name = raw[0];
    result.Title = raw[1];
    result.Width = raw[2].toInt();
    // An empty name, and a size that is 0 or no number, keep the default font. The colour has no
    // such test: an empty one becomes 0.
    if (!raw[3].isEmpty()) result.Font.name = raw[3];
    if (raw[4].toInt() > 0) result.Font.size = raw[4].toInt();
    result.Font.color = raw[5].toInt();
    setFontStyle(result.Font, raw[6]);
    return result;
}

// RowTops 1 and 2 put a field on the panel above or below; everything else keeps it where it is.
std::optional<PanelPlace> placeOf(const TZyColumn& column, PanelPlace above, PanelPlace below) {
    if (column.RowTops() == 1) return above;
    if (column.RowTops() == 2) return below;
    return {};
}

// Gathers the layout while columns are made. One ColumnBuilder serves header and grid, so shared
// exit scripts that it has met for one are known for the other.
class LayoutBuilder {
public:
    LayoutBuilder(TFormInfo* form, const TEventEdit& handler) : m_columns(form, handler) {}

    // The field points at the column inside the table and is of use only until that table's
    // columns are cleared.
    PlacedField add(GridTable& table, const RawColumn& raw) {
        TZyColumn& column = table.addColumn();
        PlacedField field{&column, 0, m_columns.build(column, raw)};
        if (!field.problem.isEmpty()) layout.problems << column.Title + QStringLiteral(": ") + field.problem;
        return field;
    }

    void place(PlacedField field, PanelPlace panel) {
        std::vector<PlacedField>& fields = layout.panels[size_t(panel)];
        // The position within the panel, taken before the field is appended. Only this copy gets
        // it; the one in gridColumns keeps 0.
        field.index = int(fields.size());
        fields.push_back(field);
    }

    void keepPicture(const TZyColumn& column) {
        // With several image columns the last one wins. A width of 0 means that no size was
        // stored: the picture then gets 200 by 180, whatever the height says.
        if (column.ColumnType != EtImage) return;
        layout.pictureField = column.FieldName;
        layout.pictureBounds = column.PrintWidth == 0
                                   ? QRect(column.PrintLeft, column.PrintTop, 200, 180)
                                   : QRect(column.PrintLeft, column.PrintTop, column.PrintWidth, column.PrintHeight);
    }

    FormLayout layout;

private:
    ColumnBuilder m_columns;
};

}  // namespace

RawDefinition readDefinition(const LayoutFamily& family, const std::shared_ptr<const Definition>& stored) {
    // A form without a stored definition gives an empty one, from which buildColumns still makes a
    // grid with its row number.
    if (!stored) return {};
    return rawDefinition(*stored, QString::fromLatin1(family.masterClass ? family.masterClass : ""),
                         QString::fromLatin1(family.gridClass));
}

FormLayout buildColumns(const LayoutFamily& family, const RawDefinition& definition, TFormInfo* form, GridTable& grid,
                        const TEventEdit& handler) {
    // Comes before any column is asked for its role; otherwise roles of an earlier window would
    // answer with the old text of a shared script.
    forgetRoles();
    LayoutBuilder builder(form, handler);
    if (!definition.missing.isEmpty())
        builder.layout.problems << Phrase{u"در جدول تعریف‌ها نیست: %1",
                                          u"the definition table lacks %1", u"لا يوجد في جدول التعريفات: %1"}
                                       .text()
                                       .arg(definition.missing.join(QStringLiteral(", ")));

    // A family without header fields, or a call without a form, leaves the form's header table as
    // it was.
    if (family.masterClass && form) {
        form->MasterColumn.clearColumns();
        for (const RawColumn& raw : definition.masterFields) {
            const PlacedField field = builder.add(form->MasterColumn, raw);
            // A header field with another RowTops still becomes a column of the header table, but
            // gets no place on a panel.
            if (const auto panel = placeOf(*field.column, PanelPlace::MasterTop, PanelPlace::MasterBottom))
                builder.place(field, *panel);
        }
    }

    grid.ClearAll();
    grid.clearColumns();
    grid.Groups.clear();
    addRowNumberColumn(grid, family.rowNumberWidth);
    for (const RawColumn& raw : definition.gridColumns) {
        const PlacedField field = builder.add(grid, raw);
        builder.keepPicture(*field.column);
        // Recorded before the panel is chosen, so gridColumns has the placed fields, too.
        builder.layout.gridColumns.push_back(field);
        const auto panel = family.placed ? placeOf(*field.column, PanelPlace::GridTop, PanelPlace::GridBottom)
                                         : std::optional<PanelPlace>();
        if (panel) {
            builder.place(field, *panel);
            continue;
        }
        builder.layout.gridShown = true;
        // Only columns that stay in the grid need the mark, as a field on a panel hands its
        // problem to its controls. The title changes after add has put it into the list of
        // problems, which therefore shows it unmarked.
        if (!field.problem.isEmpty()) field.column->Title.prepend(QStringLiteral("⚠ "));
    }

    if (family.groups && !definition.groups.empty()) {
        TGroupColumn first;  // spans the row numbers
        // Its width must equal that of the row number column, or the groups behind it would stand
        // beside their columns.
        first.Title.clear();
        first.Width = family.rowNumberWidth;
        grid.Groups.push_back(first);
        for (const RawGroup& raw : definition.groups) grid.Groups.push_back(group(raw));
    }
    // Told once, when columns and groups are complete.
    grid.columnsChanged();
    grid.setRowCount(2);
    // A member isn't moved by itself on return; without the move the whole layout would be copied.
    return std::move(builder.layout);
}
