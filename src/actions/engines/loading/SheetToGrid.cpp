#include "actions/engines/loading/SheetToGrid.h"

#include "actions/engines/loading/BankSides.h"
#include "actions/engines/loading/ChooseSheet.h"
#include "actions/engines/loading/FormerRows.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LeaveCell.h"
#include "catalog/Definition.h"
#include "catalog/formulas/Formula.h"
#include "formbuilder/layout/ColumnRole.h"
#include "formbuilder/lookup/CodesInBooks.h"
#include "pickers/columns/ColumnChoice.h"
#include "session/Services.h"
#include "sheets/SheetReader.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedList.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

#include <QHash>

#include <ranges>

namespace {

constexpr Phrase tooNarrow{u"فایل ورودی ناقص می باشد\nدر زمان خروجی اکسل تمام ستون ها باید انتخاب شود ",
                           u"The file is incomplete.\nAll columns must be chosen when it is exported.",
                           u"الملف ناقص.\nيجب اختيار كل الأعمدة عند التصدير."};

constexpr Phrase onlyFirst{
    u"این فایل چند برگه دارد و تنها برگه اول خوانده می‌شود. هر برگه دیگر را در فایلی جدا ذخیره کنید",
    u"The file has several sheets, and only the first one is read. Save each of the others as a file of its own",
    u"في الملف عدة أوراق ولا تُقرأ إلا الأولى. احفظ كل ورقة أخرى في ملف مستقل"};

constexpr Phrase takesFilesAlone{
    u"در این پنجره تنها فایل‌ها و تصویرها عوض می‌شوند؛ از اکسل چیزی نمی‌گیرد",
    u"Only files and pictures change in this window. It takes nothing from a sheet",
    u"لا يتغير في هذه النافذة إلا الملفات والصور، ولا تأخذ شيئا من جدول"};

// Such a window shows records of other windows, such as invoices. A sheet's rows would become records without contents.
bool onlyTakesFiles(const Call& call) {
    const GridTable& grid = call.grid();
    return overlap(call.window.profile(), In::Entries) && std::ranges::none_of(grid.screenColumns(), [&](int index) {
               const TZyColumn& column = grid.column(index);
               return index > 0 && !column.ReadOnly && column.ColumnType != EtImage &&
                      column.ColumnType != EtMultiMedia;
           });
}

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

// Such a window loads no rows, so a column that the sheet lacks can't take anything away.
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
QList<int> columnsOfBank(GridTable& grid, QList<QStringList>& sheet) {
    constexpr qsizetype headRows = 20;
    const ListProposal list(grid, {}, {}, linesOfSheet(grid, sheet));
    QList<int> columns(list.places().begin(), list.places().end()), needed;
    takeSides(grid, list.lines().titles, columns);
    for (int index = 1; index < grid.columnCount(); ++index)
        if (!grid.column(index).IsNull) needed << index;
    const auto isNamed = [&](int index) { return columns.contains(index); };
    const auto& [all, titles, rows] = list.lines();
    if (!titles.isEmpty() && !rows.empty() && !needed.isEmpty() && std::ranges::all_of(needed, isNamed)) {
        sheet = sheet.mid(qsizetype(rows.front()) - 1);
        return columns;
    }
    columns = columnsByPosition(grid);
    for (qsizetype row = 0; row < headRows && !takeSides(grid, sheet.value(row), columns);) ++row;
    return columns;
}

std::optional<TakenCells> take(const Call& call, SheetMatch match, QList<QStringList> sheet) {
    GridTable& grid = call.grid();
    const bool isByTitle = match == SheetMatch::ByTitle, isOfBank = overlap(call.window.profile(), In::Reconcile);
    if (match != SheetMatch::Aligned) joinLines(sheet);
    while (!sheet.isEmpty() && isBlank(sheet.front())) sheet.removeFirst();
    if (!isOfBank)
        sheet.removeIf([&](const QStringList& cells) { return isBlank(cells) || (!isByTitle && isSum(cells)); });
    QList<int> columns;
    if (match == SheetMatch::Aligned) columns = columnsInOrder(grid, sheet.value(0));
    if (match == SheetMatch::ByPosition) columns = isOfBank ? columnsOfBank(grid, sheet) : columnsByPosition(grid);
    qsizetype width = 0;
    for (const QStringList& cells : sheet) width = std::max(width, cells.size());
    if (isByTitle && width < sheetColumns(grid).size() && !takesOnlyNewRows(call)) {
        ShowInfoBox(tooNarrow);
        return {};
    }
    return fillFromSheet(grid, sheet, sheetWindow(call, match), columns);
}

// What the books know of the accounts, goods and stores in the sheet, by column. Their codes take the place of short
// codes, barcodes and names.
QHash<int, KnownTexts> findCodes(GridTable& grid, TakenCells& said) {
    QHash<int, KnownTexts> found;
    for (int index = 1; index < grid.columnCount(); ++index) {
        const int name = grid.fieldIndex(
            QString(grid.column(index).FieldName).replace(QStringLiteral("Code"), QStringLiteral("Name")));
        if (grid.column(index).ReadOnly || !(said.columns.contains(index) || said.columns.contains(name))) continue;
        QStringList texts;
        for (const int row : grid.dataRows())
            texts << (grid.cell(index, row).isEmpty() ? grid.cell(name, row) : grid.cell(index, row));
        const KnownTexts known = codesInBooks(&grid.column(index), texts);
        if (!known.areCodes) continue;
        for (const int row : grid.dataRows())
            if (const QString code = known.codes.value(bareName(texts[row - 1])); !code.isEmpty()) {
                grid.setCell(index, row, code);
                said.silent.remove({index, row});
            }
        said.columns << index;
        found[index] = known;
    }
    return found;
}

// A row is completed as if its code had been typed, but for what the sheet says, be it a price of 0.
void completeRow(GridTable& grid, int code, int row, const FormerRows& former) {
    QHash<int, QString> own;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (former.isNews(index, row)) own[index] = grid.cell(index, row);
    leaveCell(grid, code, row);
    for (const auto& [index, text] : own.asKeyValueRange()) grid.setCell(index, row, text);
}

// A quantity stands there twice, in pieces and in packs. The one that was changed in the sheet is meant. A new amount
// beside its quantity counts, and the price follows; else the amount follows quantity and price.
void reckonGoods(GridTable& grid, const FormerRows& former, const TakenCells& said) {
    const auto column = [&](const QString& field) { return Column::byField(grid, field); };
    const Column count = column("FCount"), cartons = column("FCountK"), packs = column("FCountB"),
                 loose = column("FCountJ"), price = column("Fi" + said.currency), amount = column("Price");
    const bool hasPacks = loose.exists() && grid.column(loose.index()).Visible(),
               hasAmounts = count.exists() && amountsFollow(grid, said.currency);
    const Amount whole(100), share = whole + said.vat;
    for (const int row : grid.dataRows()) {
        const auto isNews = [&](const Column& each) { return former.isNews(each.index(), row); };
        const bool arePacksNew = isNews(cartons) || isNews(packs) || isNews(loose);
        if (hasPacks && arePacksNew && !isNews(count)) leaveCell(grid, loose.index(), row);
        if (hasPacks && !arePacksNew && isNews(count)) {
            cartons.set(row, {});
            packs.set(row, {});
            loose.set(row, count.text(row));
        }
        if (!hasAmounts || !(arePacksNew || isNews(count) || isNews(price) || isNews(amount))) continue;
        const Amount own = amount.amount(row), quantity = count.amount(row);
        if ((isNews(amount) || isNews(price)) && said.says(amount.index(), row) && said.says(count.index(), row) &&
            own * quantity > Amount() && !isRounded(own, quantity * price.amount(row) * share / whole))
            price.set(row, priceOf(own * whole / share, quantity).text());
        leaveCell(grid, price.index(), row);
    }
}

}  // namespace

PastedInto sheetWindow(const Call& call, SheetMatch match) {
    PastedInto window = call.window.pastedInto();
    window.name += QString::number(int(match));
    return window;
}

void importSheet(Call& call, const SheetMatch& match) {
    GridTable& grid = call.grid();
    if (call.window.CanViewOnly && !mayChange(call, Right::Edit)) return;
    if (onlyTakesFiles(call)) return ShowInfoBox(takesFilesAlone);
    const QString file =
        chooseSheet(call, {.subfolders = match != SheetMatch::ByKey, .amongExports = match == SheetMatch::ByTitle});
    if (file.isEmpty()) return;
    const bool isList = match == SheetMatch::ByTitle && takesOnlyNewRows(call);
    QList<QStringList> sheet = readSheet(file, 1, isList ? MergedText::InEachRow : MergedText::Once);
    if (hasSecondSheet(file)) ShowInfoBox(onlyFirst);
    takeForeignTitles(call, sheet);
    if (match == SheetMatch::ByKey) {
        updateFromSheet(grid, sheet, call.p2, call.p3);
    } else {
        FormerRows former(call);
        if (std::optional<TakenCells> said = take(call, match, sheet)) enterSheet(grid, former, *said);
    }
    grid.CalCulateFooter();
}

void enterSheet(GridTable& grid, FormerRows& former, TakenCells said) {
    const int column = grid.currentCol(), row = grid.currentRow();
    const QHash<int, KnownTexts> codes = findCodes(grid, said);
    former.giveBack(said);
    // A row with its account's name lacks nothing. Goods, which also give a unit, name no single column for it.
    for (const auto& [code, known] : codes.asKeyValueRange())
        for (const int each : grid.dataRows()) {
            const QString here = known.names.value(grid.cell(code, each)),
                          name = grid.GetByField(roleOf(grid.column(code)).nameField, each);
            if (former.isNews(code, each) && !here.isEmpty() && here != name) completeRow(grid, code, each, former);
        }
    reckonGoods(grid, former, said);
    grid.placeCursor(column, row);
}
