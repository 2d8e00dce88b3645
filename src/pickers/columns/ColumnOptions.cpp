/*
 * Runs the dialogs in which the user chooses a grid's sorting, its shown columns and their
 * settings. Each ShowOption collects columns, shows a dialog and changes the grid only after a
 * confirmation. The sort dialogs store the new order themselves, while the others go through
 * runAndApply, where storing is a separate choice. SortSQL carries the sort fields back to the
 * caller.
 */
#include "pickers/columns/ColumnOptions.h"

#include "catalog/DmLocal.h"
#include "dialogs/DialogFrame.h"
#include "pickers/PickList.h"
#include "pickers/columns/ColumnChoice.h"
#include "pickers/columns/ColumnSheet.h"
#include "pickers/columns/SelectColumns.h"
#include "session/Services.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/values/Texts.h"

#include <QPushButton>
#include <QVBoxLayout>

namespace {

constexpr Phrase sortTitle{u"مرتب سازي", u"Sort", u"الترتيب"};

// The dialog's layout takes over the sheet, so the returned reference is good only as long as the
// dialog lives. The check keeps the sheet's pointer by value, since the local variable is gone by
// the time it runs.
ColumnSheet& addSheet(DialogFrame& dialog, QList<TZyColumn*> columns, QList<ColumnSetting> settings) {
    auto* sheet = new ColumnSheet(std::move(columns), std::move(settings));
    sheet->afterLastRow = &dialog.okButton();
    dialog.body().addWidget(sheet);
    dialog.mayConfirm = [&dialog, sheet] {
        const QString problem = sheet->problem();
        dialog.refuse(problem);
        return problem.isEmpty();
    };
    return *sheet;
}

// Unlike usableColumns this keeps columns that aren't visible at the moment, as they can be
// switched on here. A TitleFilter of "novisible" takes a column out.
QList<TZyColumn*> adjustableColumns(GridTable& grid) {
    QList<TZyColumn*> columns = dataColumns(grid);
    columns.removeIf([](const TZyColumn* column) {
        return column->Hiden || column->Tag == u"Fix" || column->RowTops() != 0 ||
               sameName(column->TitleFilter.trimmed(), u"novisible");
    });
    // Shown columns come first; within both groups the grid's order stays.
    std::stable_partition(columns.begin(), columns.end(), [](const TZyColumn* column) { return column->Visible(); });
    return columns;
}

// OK applies the choice to the open grid; "save" also stores it, after a question.
int runAndApply(DialogFrame& dialog, QWidget* focus, GridTable& grid, int objectId,
                const std::function<void()>& apply) {
    bool save = false;
    dialog.addButton(Phrase{u"ذخيره و تائيد", u"Save and OK", u"حفظ وموافق"}, QStringLiteral("F5"), [&] {
        dialog.accept();
        // If accept() leaves the dialog open, save stays false, and a later plain OK won't store
        // anything.
        save = !dialog.isVisible();
    });
    if (!dialog.run(focus)) return ResultCancel;
    apply();
    grid.columnsChanged();
    // Comes after apply(), so that the new settings are what gets stored. Another answer skips
    // only the storing: the open grid keeps the change.
    if (save && ShowConfirmBox(0) == AnswerYes) DmLocal().SaveGridColumns(grid, objectId);
    return ResultOk;
}

int adjustColumns(const QString& title, const QString& iconName, GridTable& grid, int objectId,
                  const QList<ColumnSetting>& settings) {
    DialogFrame dialog(iconName, title);
    ColumnSheet& sheet = addSheet(dialog, adjustableColumns(grid), settings);
    return runAndApply(dialog, &sheet, grid, objectId, [&] { sheet.apply(); });
}

}  // namespace

int TFrmSortOption::ShowOption(GridTable& Grid, int FObjectId) {
    const QList<TZyColumn*> columns = usableColumns(Grid);
    DialogFrame dialog(QStringLiteral("sort-down"), sortTitle);
    setKeyName(&dialog.okButton(), QStringLiteral("Enter"));
    auto* list = new PickList(PickList::Plain);
    // Row n of the list stands for columns[n], which the use of currentRow() below relies on.
    for (const TZyColumn* column : columns) list->add(column->Title, column->FieldName);
    list->showRows(std::clamp(list->count(), 4, 14));
    list->setMinimumWidth(280);
    QObject::connect(list, &QListWidget::doubleClicked, &dialog, &DialogFrame::accept);
    dialog.body().addWidget(list);
    if (!dialog.run(list)) return ResultCancel;

    SortSQL.clear();
    // An empty list has no current row; SortSQL then comes back empty and nothing is stored.
    if (list->currentRow() < 0) return ResultOk;
    // A priority left on another column would still count in sortFields.
    for (int index = 1; index < Grid.columnCount(); ++index) Grid.column(index).SortIndex = 0;  // hidden ones, too
    columns[list->currentRow()]->SortIndex = 1;
    SortSQL = list->value(list->currentRow());
    DmLocal().SaveGridColumnsSort(Grid, FObjectId);
    return ResultOk;
}

int TFrmSortOptionSp::ShowOption(GridTable& Grid, int FObjectId) {
    QList<TZyColumn*> columns = usableColumns(Grid);
    columns.removeIf([](const TZyColumn* column) { return column->FieldKind == fkCalculated; });
    DialogFrame dialog(QStringLiteral("sort-down"), sortTitle);
    ColumnSheet& sheet = addSheet(dialog, columns, {ColumnSetting::Priority});
    if (!dialog.run(&sheet)) return ResultCancel;

    sheet.apply();
    const bool none = std::all_of(columns.begin(), columns.end(), [](TZyColumn* each) { return each->SortIndex == 0; });
    // Confirming without any priority sorts by the column of the current row. The table's rows
    // count from 1: row 3 is columns[2].
    if (none && !columns.isEmpty()) columns[sheet.table().currentRow() - 1]->SortIndex = 1;
    SortSQL = sortFields(Grid);
    DmLocal().SaveGridColumnsSort(Grid, FObjectId);
    return ResultOk;
}

int TfrmGridOption::ShowOption(GridTable& Grid, int ObjectId) {
    using enum ColumnSetting;
    const int result = adjustColumns(Phrase{u"تنظیمات ستون‌ها", u"Columns", u"إعدادات الأعمدة"},
                                     QStringLiteral("table"), Grid, ObjectId,
                                     {Shown, Width, Priority, FontSize, TitleSize, Colour, Printed, PrintWidth});
    // The priorities may have changed; a cancel leaves SortSQL as it was.
    if (result == ResultOk) SortSQL = sortFields(Grid);
    return result;
}

int TFrmPrintOption::ShowOption(GridTable& Grid, int ObjectId) {
    return adjustColumns(Phrase{u"ستون‌های چاپ", u"Printed columns", u"أعمدة الطباعة"},
                         QStringLiteral("printer"), Grid, ObjectId,
                         {ColumnSetting::Printed, ColumnSetting::PrintWidth});
}

int TfrmGridOptionCol::ShowOption(GridTable& Grid, int FObjectId) {
    DialogFrame dialog(QStringLiteral("layout-three-columns"), Phrase{u"تنظيمات", u"Columns", u"الأعمدة"});
    auto* lists = new TfrmSelectColumns(Phrase{u"ستون هاي پنهان", u"Hidden columns", u"الأعمدة المخفية"},
                                        Phrase{u"ستون هاي مورد نمايش", u"Shown columns", u"الأعمدة الظاهرة"});
    dialog.body().addWidget(lists);
    const QList<TZyColumn*> columns = adjustableColumns(Grid);
    // The index serves as the value because titles may repeat or be empty; it leads back to the
    // column after names have moved between the lists.
    for (qsizetype index = 0; index < columns.size(); ++index)
        (columns[index]->Visible() ? lists->ListBoxDest : lists->ListBoxSource)
            ->add(columns[index]->Title.trimmed(), QString::number(index));
    dialog.mayConfirm = [&] {
        if (lists->ListBoxDest->count() > 0) return true;
        dialog.refuse(Phrase{u"دست‌کم یک ستون باید دیده شود",
                             u"At least one column must be shown", u"يجب أن يظهر عمود واحد على الأقل"});
        return false;
    };
    return runAndApply(dialog, lists->ListBoxDest, Grid, FObjectId, [&] {
        const QStringList shown = lists->ListBoxDest->values();
        // Only membership counts, not the order in the list. Whole texts are compared, so "1"
        // isn't found in "11".
        for (qsizetype index = 0; index < columns.size(); ++index)
            columns[index]->setVisible(shown.contains(QString::number(index)));
    });
}
