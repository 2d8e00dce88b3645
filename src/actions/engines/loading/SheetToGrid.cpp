#include "actions/engines/loading/SheetToGrid.h"

#include "actions/engines/loading/BankSides.h"
#include "actions/engines/loading/ChooseSheet.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/Definition.h"
#include "session/Services.h"
#include "sheets/GridImport.h"
#include "sheets/SheetReader.h"
#include "toolkit/table/ListProposal.h"
#include "toolkit/values/SameWords.h"

#include <QHash>

#include <numeric>
#include <ranges>

namespace {

constexpr Phrase onlyFirst{
    u"این فایل چند برگه دارد و تنها برگه اول خوانده می‌شود. هر برگه دیگر را در فایلی جدا ذخیره کنید",
    u"The file has several sheets, and only the first one is read. Save each of the others as a file of its own",
    u"في الملف عدة أوراق ولا تُقرأ إلا الأولى. احفظ كل ورقة أخرى في ملف مستقل"};

bool hasSecondSheet(const QString& file) {
    try {
        return !readSheet(file, 2).isEmpty();
    } catch (const sqlserver::Error&) {  // the file has no second sheet
        return false;
    }
}

void joinLines(QList<QStringList>& sheet) {
    for (QStringList& cells : sheet)
        for (QString& cell : cells)
            cell.remove(QStringLiteral("#$D"), Qt::CaseInsensitive).remove(u'\r').replace(u'\n', u' ');
}

// A window that loads no rows takes new ones. In their list a group's name may be merged beside all of its rows.
bool takesOnlyNewRows(const Call& call) {
    return overlap(call.window.profile(), In::Entries) && call.form.OnLoadForm.EventName.trimmed().isEmpty();
}

// A colleague has sent the sheet out in his own language.
void takeForeignTitles(const Call& call, QList<QStringList>& sheet) {
    constexpr qsizetype headRows = 20;
    QHash<QString, QString> own;
    const auto design = designOf(call.form);
    for (const TDualList& row : design ? design->rows : decltype(design->rows)())
        if (const TZyColumn* column = call.grid().ColumnByField(row.ByName(u"FieldName")))
            for (const QStringView caption : {u"RowCaption", u"RowCaption2", u"RowCaption3"})
                own[comparableText(row.ByName(caption))] = column->Title;
    own.remove({});
    const auto isOwn = [&](const QString& cell) { return own.contains(comparableText(cell)); };
    for (QStringList& cells : sheet | std::views::take(headRows))
        if (std::ranges::count_if(cells, isOwn) > 1)
            for (QString& cell : cells) cell = own.value(comparableText(cell), cell);
}

// Each bank has an order of columns of its own. The sheet's titles count if they name all columns that the window must
// have filled; above them stand the bank's name and the account.
QStringList orderOfBank(GridTable& grid, QList<QStringList>& sheet) {
    constexpr qsizetype headRows = 20;
    const ListProposal list(grid, {.text = blockText(sheet), .isFile = true}, {.isUntyped = true});
    const auto& [all, titles, rows] = list.lines();
    QList<int> columns(list.places().begin(), list.places().end()), needed;
    takeSides(grid, titles, columns);
    for (int index = 1; index < grid.columnCount(); ++index)
        if (!grid.column(index).IsNull) needed << index;
    const auto isNamed = [&](int index) { return columns.contains(index); };
    if (!titles.isEmpty() && !rows.empty() && !needed.isEmpty() && std::ranges::all_of(needed, isNamed)) {
        sheet = sheet.mid(qsizetype(rows.front()) - 1);
    } else {
        columns.resize(grid.columnCount() - 1);
        std::iota(columns.begin(), columns.end(), 1);
        for (qsizetype row = 0; row < headRows && !takeSides(grid, sheet.value(row), columns);) ++row;
    }
    QStringList fields;
    for (const int column : std::as_const(columns)) fields << grid.column(std::max(column, 0)).FieldName;
    return fields;
}

}  // namespace

void importSheet(Call& call, const SheetMatch& match) {
    GridTable& grid = call.grid();
    if (call.window.CanViewOnly && !mayChange(call, Right::Edit)) return;
    const QString file =
        chooseSheet(call, {.subfolders = match != SheetMatch::ByKey, .amongExports = match == SheetMatch::ByTitle});
    if (file.isEmpty()) return;
    QList<QStringList> sheet = readSheet(file, 1, takesOnlyNewRows(call) ? MergedText::InEachRow : MergedText::Once);
    if (hasSecondSheet(file)) ShowInfoBox(onlyFirst);
    takeForeignTitles(call, sheet);
    if (match < SheetMatch::Aligned) joinLines(sheet);
    while (!sheet.isEmpty() && isBlank(sheet.front())) sheet.removeFirst();
    QStringList order;
    if (match == SheetMatch::ByPosition)
        order = overlap(call.window.profile(), In::Reconcile) ? orderOfBank(grid, sheet) : fieldsInOrder(grid);
    if (match == SheetMatch::ByKey)
        updateFromSheet(grid, sheet, call.p2, call.p3);
    else
        enterSheet(grid, sheet, call.window.pastedInto(), order);
    grid.CalCulateFooter();
}
