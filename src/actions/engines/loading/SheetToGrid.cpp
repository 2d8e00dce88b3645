#include "actions/engines/loading/SheetToGrid.h"

#include "actions/engines/loading/BankSides.h"
#include "actions/engines/loading/ChooseSheet.h"
#include "actions/engines/loading/CodesByName.h"
#include "actions/engines/loading/KeptRecords.h"
#include "actions/engines/loading/ReplacedRows.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LeaveCell.h"
#include "catalog/Definition.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/Formula.h"
#include "dialogs/details/ListPreview.h"
#include "formbuilder/lookup/CodesInBooks.h"
#include "pickers/columns/ColumnChoice.h"
#include "session/Services.h"
#include "sheets/GridImport.h"
#include "sheets/SheetReader.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

#include <QHash>
#include <QSet>

#include <ranges>

namespace {

constexpr Phrase tooNarrow{u"فایل ورودی ناقص می باشد\nدر زمان خروجی اکسل تمام ستون ها باید انتخاب شود ",
                           u"The file is incomplete.\nAll columns must be chosen when it is exported.",
                           u"الملف ناقص.\nيجب اختيار كل الأعمدة عند التصدير."};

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

bool take(const Call& call, SheetMatch match, QList<QStringList> sheet, const PastedInto& window) {
    GridTable& grid = call.grid();
    const bool isByTitle = match == SheetMatch::ByTitle, isOfBank = overlap(call.window.profile(), In::Reconcile);
    takeForeignTitles(call, sheet);
    if (match == SheetMatch::ByKey) return updateFromSheet(grid, sheet, call.p2, call.p3);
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
        return false;
    }
    return fillFromSheet(grid, sheet, window, columns);
}

// The name of an item, by its code or by a short code that no other item has; "": unknown item.
QString nameOfItem(const QString& code) {
    if (code.isEmpty()) return {};
    TZyQuery items = companyQuery();
    const bool isFound =
        items.ExecSQL(sql("Select MaterialName From Material Where MaterialCode=%s", code)) == 1 ||
        items.ExecSQL(sql("Select MaterialName From Material Where %s In (Mokhafaf,Mokhafaf1)", code)) == 1;
    return isFound ? items.text(0).trimmed() : QString();
}

using Facts = QSet<QStringList>;

// Columns of a grid with goods.
struct Goods {
    explicit Goods(GridTable& grid)
        : item(Column::byField(grid, u"MaterialCode")),
          name(Column::byField(grid, u"MaterialName")),
          count(Column::byField(grid, u"FCount")),
          cartons(Column::byField(grid, u"FCountK")),
          packs(Column::byField(grid, u"FCountB")),
          loose(Column::byField(grid, u"FCountJ")),
          price(Column::byField(grid, u"Fi")),
          foreignPrice(Column::byField(grid, u"FiEx")),
          amount(Column::byField(grid, u"Price")) {}

    QStringList named(int row) const { return {"name", item.text(row), name.text(row)}; }
    QStringList counted(int row) const { return {"count", item.text(row), count.amount(row).text()}; }
    QStringList packed(int row) const {
        return {"packs", item.text(row), cartons.amount(row).text(), packs.amount(row).text(),
                loose.amount(row).text()};
    }
    QStringList priced(int row) const { return {"price", item.text(row), price.amount(row).text()}; }
    QStringList pricedAbroad(int row) const { return {"abroad", item.text(row), foreignPrice.amount(row).text()}; }

    Column item, name, count, cartons, packs, loose, price, foreignPrice, amount;
};

Facts factsOf(GridTable& grid) {
    const Goods goods(grid);
    Facts facts;
    for (const int row : grid.dataRows())
        facts << goods.named(row) << goods.counted(row) << goods.packed(row) << goods.priced(row)
              << goods.pricedAbroad(row);
    return facts;
}

// A quantity stands there twice, in pieces and in packs. The one that was changed in the sheet is meant.
void followQuantity(GridTable& grid, const Goods& goods, int row, const Facts& before) {
    const bool isCountOld = before.contains(goods.counted(row)), arePacksOld = before.contains(goods.packed(row));
    if (isCountOld == arePacksOld) return;
    if (isCountOld) return leaveCell(grid, goods.loose.index(), row);
    goods.cartons.set(row, {});
    goods.packs.set(row, {});
    goods.loose.set(row, goods.count.text(row));
}

// Rows of goods are completed as if typed, but for a price that the sheet has, be it 0. Their name follows the item,
// and where the user can't type an amount it follows quantity and price: a sheet has those from before somebody changed
// the others in it, or none. Papers keep the name that an item had when they were written.
void completeGoods(GridTable& grid, const Facts& before) {
    const Goods goods(grid);
    const auto isWorkedOut = [&](const Column& column) {
        return column.exists() && grid.column(column.index()).ReadOnly;
    };
    const bool hasAmounts = goods.count.exists() && goods.price.exists() && isWorkedOut(goods.amount),
               hasNames = goods.item.exists() && isWorkedOut(goods.name) && !isWorkedOut(goods.item),
               hasPacks = goods.loose.exists() && grid.column(goods.loose.index()).Visible();
    const int column = grid.currentCol(), row = grid.currentRow();
    for (const int each : grid.dataRows()) {
        const QString code = goods.item.text(each), price = goods.price.text(each);
        const QString known = hasNames && !before.contains(goods.named(each)) ? nameOfItem(code) : QString();
        if (!known.isEmpty() && known != goods.name.text(each)) {
            leaveCell(grid, goods.item.index(), each);
            if (!price.isEmpty()) goods.price.set(each, price);
        }
        if (hasPacks) followQuantity(grid, goods, each, before);
        if (!hasAmounts) continue;
        const Amount amount = asInvoiced(goods.count.amount(each) * goods.price.amount(each));
        const bool lacksAmount = !code.isEmpty() && goods.amount.text(each).isEmpty(),
                   hasOldForeignPrice = !goods.foreignPrice.amount(each).isZero() &&
                                        before.contains(goods.pricedAbroad(each)) &&
                                        !before.contains(goods.priced(each));
        if (lacksAmount || hasOldForeignPrice || goods.amount.amount(each) != amount)
            leaveCell(grid, goods.price.index(), each);
    }
    grid.placeCursor(column, row);
}

}  // namespace

PastedInto sheetWindow(const Call& call, SheetMatch match) {
    return {.name = call.form.Name + QString::number(int(match)), .inBooks = codesInBooks, .show = showList};
}

void importSheet(Call& call, const SheetMatch& match) {
    GridTable& grid = call.grid();
    if (call.window.CanViewOnly && !mayChange(call, Right::Edit)) return;
    const QString file =
        chooseSheet(call, {.subfolders = match != SheetMatch::ByKey, .amongExports = match == SheetMatch::ByTitle});
    if (file.isEmpty()) return;
    const bool hasRecords =
        match != SheetMatch::ByKey &&
        overlap(call.window.profile(), match == SheetMatch::ByTitle ? In::Entries | In::Documents : In::Documents);
    std::optional<KeptRecords> records = hasRecords ? std::optional<KeptRecords>(call) : std::nullopt;
    const bool mayLose = match != SheetMatch::ByKey && !overlap(call.window.profile(), In::TabbedEntry) &&
                         (takesOnlyNewRows(call) ? grid.Modify : records.has_value());
    ReplacedRows replaced(grid, [&](int row) { return !mayLose || (records && records->staysStored(row)); });
    const CodesByName codes(grid);
    const Facts before = factsOf(grid);
    const bool isList = match == SheetMatch::ByTitle && takesOnlyNewRows(call);
    const QList<QStringList> sheet = readSheet(file, 1, isList ? MergedText::InEachRow : MergedText::Once);
    if (hasSecondSheet(file)) ShowInfoBox(onlyFirst);
    PastedInto window = sheetWindow(call, match);
    if (records) window.leftEmpty = [&](int column, int row) { records->addUnread(column, row); };
    if (!take(call, match, sheet, window)) return;
    replaced.findInSheet();
    if (match != SheetMatch::ByKey) codes.find(records && records->takesNoNewRows());
    if (records) records->giveBack();
    completeGoods(grid, before);
    replaced.keepBelowSheet();
    grid.CalCulateFooter();
}
