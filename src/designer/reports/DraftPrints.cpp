/*
 * Turns a draft, as it stands in the designer, into a print job: layoutJob for a report layout,
 * columnsJob for the grid of a form. Both look for an open window first and take its data; without
 * one, a document layout selects a stored document and a grid gets made-up rows. A layout that has
 * a place for a grid is fed a GridTable, the others a condition on FactorId. passColumnsToWindow
 * goes the other way and brings changed print settings into the open window.
 */
#include "designer/reports/DraftPrints.h"

#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "designer/forms/DesignerFrame.h"
#include "designer/forms/pages/Pages.h"
#include "designer/reports/FieldList.h"
#include "formbuilder/layout/FormLayout.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

constexpr int madeUpRows = 3;
constexpr Phrase sample{u"نمونه", u"Sample", u"مثال"};

QString captionOf(const Design& design) {
    return shownCaption(design.object, "Caption", EnglishCaption, ArabicCaption);
}

// Builds the columns from the draft's own rows under the id 0, so that edits show before they are
// stored.
void buildGrid(const Design& form, GridTable& grid) {
    buildColumns({.masterClass = nullptr}, rawDefinition({0, form.object, form.rows, {}}), nullptr, grid, {});
}

// Amounts grow with the row so that the lines differ and a total can be checked: 1250000, 2500000
// and 3750000 add up to 7500000. Types that are neither date, number nor text stay empty.
QString madeUp(const TZyColumn& column, int row) {
    if (column.isDate()) return DateToCalendarText(QDate::currentDate());
    if (column.isNumber()) return QString::number(column.ColumnType == EtCurency ? row * 1250000 : row);
    return column.ColumnType == EtText ? sample.text() : QString();
}

// Looks at the first data row only, and there at visible columns. A new document whose one row is
// still blank thus counts as having no rows, and the print shows samples instead of an empty line.
bool holdsRows(const GridTable& grid) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        if (column.Visible() && !grid.cell(index, 1).isEmpty()) return true;
    }
    return false;
}

void fillRows(GridTable& grid, const GridTable* source, int mostRows) {
    const bool hasRows = source && holdsRows(*source);
    grid.Readonly = true;
    // The 1 is the row of titles, which rowCount includes: with mostRows 40, a source of 13 gives
    // 1 + 12 and one of 101 gives 1 + 40. Made-up rows are 3, whatever mostRows says.
    grid.setRowCount(1 + (hasRows ? std::min(mostRows, source->rowCount() - 1) : madeUpRows));
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        // Found by name, as the window's columns may stand in another order than the draft's.
        const int from = hasRows ? source->fieldIndex(column.FieldName) : -1;
        for (const int row : grid.dataRows())
            grid.setCell(index, row, hasRows ? source->cell(from, row) : madeUp(column, row));
    }
    grid.updateTotals();
}

void makeUpColumns(GridTable& grid) {
    // Column 0 comes first and stays bare, because the loops over columns here begin at 1.
    grid.addColumn();
    for (const auto type : {EtDate, EtText, EtCurency}) {
        TZyColumn& column = grid.addColumn();
        column.ColumnType = type;
        // The column is already counted at this point, so the names end in 1, 2 and 3 and differ,
        // as the lookup by field name needs.
        column.Title = column.FieldName = QStringLiteral("%1 %2").arg(sample.text()).arg(grid.columnCount() - 1);
        column.PrintWidth = 150;
        column.PrintVisible = true;
        // Gives the trial print a total to show.
        if (type == EtCurency) column.FooterKind = fkSum;
    }
    grid.columnsChanged();
    fillRows(grid, nullptr, madeUpRows);
}

qint64 newestDocument(const ReportLayout& layout, const QString& condition) {
    // The layout's statement becomes a subquery, in which databases such as SQL Server refuse a
    // plain ORDER BY, hence withoutOrder. Newest means the highest FactorId; 0 stands for none.
    return companyQuery()
        .ExecSQLScaler(
            sql("Select Max(FactorId) Last From (%c) Report Where %c", withoutOrder(layout.statement), condition),
            "Last")
        .toLongLong();
}

// Selects the document for a trial print: the caller's own, else the newest of its kind, else any.
QString documentCondition(const Design& report, const ReportLayout& layout, TFormInfo* caller) {
    // Data without a FactorId can't be narrowed to one document, so there is no condition.
    if (!reportColumns(report).contains("FactorId", Qt::CaseInsensitive)) return {};
    const bool hasKey = caller && caller->MasterColumn.LocateField(u"FactorId");
    qint64 id = hasKey ? caller->GetValue(u"Master.FactorId").toLongLong() : 0;
    // The id is 0 while the caller's document isn't saved. Then the newest with the same SType and
    // AType is tried, and after that the newest of all.
    if (id == 0 && hasKey)
        id = newestDocument(layout, sql("FactorId In (Select FactorId From Factor Where SType=%n And AType=%n)",
                                        caller->SType, caller->AType));
    if (id == 0) id = newestDocument(layout, QStringLiteral("1=1"));
    return sql("FactorId=%n", id);
}

}  // namespace

bool isListLayout(const std::vector<TDualList>& elements) {
    return std::ranges::any_of(elements, [](const TDualList& row) { return row.ByName(u"FieldName") == u"*"; });
}

PrintJob layoutJob(const Design& report, int callerId) {
    const ReportLayout layout = readLayout({0, report.object, report.rows, {}});
    TFormInfo* caller = formOnShow(callerId);
    ReportRequest request{.ReportTitle = caller ? caller->Caption : captionOf(report), .FormInfoH = caller};
    // Declared outside the branch because the request keeps a pointer to it until printJobFor has
    // run.
    GridTable madeUpGrid(TableKind::RecordGrid);
    if (!isListLayout(report.rows)) {
        request.SqlCommand = documentCondition(report, layout, caller);
    } else {
        if (!caller) makeUpColumns(madeUpGrid);
        request.MaGrid = caller ? caller->Grid : &madeUpGrid;
    }
    return printJobFor(request, &layout);
}

PrintJob columnsJob(const Design& form, int mostRows) {
    const TFormInfo* window = formOnShow(form.objectId());
    GridTable grid(TableKind::RecordGrid);
    buildGrid(form, grid);
    fillRows(grid, window ? window->Grid : nullptr, mostRows);
    const QString own = form.object.ByName(u"PrintName").trimmed();
    // The form's own layout is used only if it has a place for a grid; a missing one or one for
    // documents leaves the name empty.
    const auto layout = own.isEmpty() ? nullptr : definition(own);
    // The row height is shared state of printing. It is set for the call of printJobFor and put
    // back on return, also after an exception.
    const QScopedValueRollback height(printState().ReportRowHeight, form.object.ByName(u"PrintHeight").toInt());
    return printJobFor({.BaseReportName = layout && isListLayout(layout->rows) ? own : QString(),
                        .ReportTitle = captionOf(form),
                        .MaGrid = &grid,
                        .DtLine = form.object.ByName(u"DetailBand").toInt()});
}

// Only what the user changed: the window's scripts may have given its columns other titles and ticks.
void passColumnsToWindow(const Design& before, const Design& after) {
    const TFormInfo* window = formOnShow(after.objectId());
    if (!window) return;
    GridTable old(TableKind::RecordGrid), now(TableKind::RecordGrid);
    buildGrid(before, old);
    buildGrid(after, now);
    GridTable& shown = *window->Grid;
    // The two drafts are compared place by place, so their rows must be in the same order. Columns
    // beyond the shorter one are passed over.
    for (int index = 1; index < std::min(old.columnCount(), now.columnCount()); ++index) {
        const TZyColumn& was = old.column(index);
        // The same place is tried before the name, which keeps columns apart that share a field
        // name.
        const bool inPlace = index < shown.columnCount() && shown.column(index).FieldName == was.FieldName;
        TZyColumn* column = inPlace ? &shown.column(index) : shown.ColumnByField(was.FieldName);
        // Copies a member only where the two drafts differ: if PrintWidth went from 100 to 120 and
        // Title stayed, the window gets 120 and keeps a title that a script gave it.
        const auto pass = [&](auto... members) {
            ((was.*members == now.column(index).*members ? void()
                                                         : void(column->*members = now.column(index).*members)),
             ...);
        };
        if (column)
            pass(&TZyColumn::PrintVisible, &TZyColumn::PrintOrder, &TZyColumn::PrintWidth, &TZyColumn::PrintFont,
                 &TZyColumn::Title, &TZyColumn::FooterKind);
    }
    // Needed after the loop, as a changed FooterKind alters the totals.
    shown.columnsChanged();
    shown.updateTotals();
}
