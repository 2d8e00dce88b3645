#include "actions/engines/loading/SheetToGrid.h"

#include "actions/engines/loading/ChooseSheet.h"
#include "actions/engines/loading/KeptRecords.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LeaveCell.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/Formula.h"
#include "pickers/columns/ColumnChoice.h"
#include "session/Services.h"
#include "sheets/GridImport.h"
#include "sheets/SheetReader.h"
#include "toolkit/values/Texts.h"

#include <QSet>

namespace {

constexpr Phrase tooNarrow{u"فایل ورودی ناقص می باشد\nدر زمان خروجی اکسل تمام ستون ها باید انتخاب شود ",
                           u"The file is incomplete.\nAll columns must be chosen when it is exported.",
                           u"الملف ناقص.\nيجب اختيار كل الأعمدة عند التصدير."};

void joinLines(QList<QStringList>& sheet) {
    for (QStringList& cells : sheet)
        for (QString& cell : cells)
            cell.remove(QStringLiteral("#$D"), Qt::CaseInsensitive).remove(u'\r').replace(u'\n', u' ');
}

bool take(const Call& call, SheetMatch match, QList<QStringList> sheet) {
    GridTable& grid = call.grid();
    const QStringList titles = sheetTitles(sheet);
    if (match == SheetMatch::ByKey) return updateFromSheet(grid, sheet, call.p2, call.p3);
    if (match == SheetMatch::Aligned) return fillFromSheet(grid, sheet, columnsInOrder(grid, titles));
    joinLines(sheet);
    if (match == SheetMatch::ByPosition) return fillFromSheet(grid, sheet, columnsByPosition(grid, int(titles.size())));
    if (titles.size() < sheetColumns(grid).size()) {
        ShowInfoBox(tooNarrow);
        return false;
    }
    return fillFromSheet(grid, sheet, columnsByTitle(grid, titles));
}

// By its code, or a short one that is no other's; "" for none.
QString nameOfItem(const QString& code) {
    if (code.isEmpty()) return {};
    TZyQuery items = companyQuery();
    const bool isFound =
        items.ExecSQL(sql("Select MaterialName From Material Where MaterialCode=%s", code)) == 1 ||
        items.ExecSQL(sql("Select MaterialName From Material Where %s In (Mokhafaf,Mokhafaf1)", code)) == 1;
    return isFound ? items.text(0).trimmed() : QString();
}

struct GoodsColumns {
    explicit GoodsColumns(GridTable& grid)
        : item(Column::byField(grid, u"MaterialCode")),
          name(Column::byField(grid, u"MaterialName")),
          count(Column::byField(grid, u"FCount")),
          cartons(Column::byField(grid, u"FCountK")),
          packs(Column::byField(grid, u"FCountB")),
          loose(Column::byField(grid, u"FCountJ")) {}

    QStringList named(int row) const { return {item.text(row), name.text(row)}; }
    QStringList counted(int row) const { return {item.text(row), count.amount(row).text(), QString()}; }
    QStringList packed(int row) const {
        return {item.text(row), cartons.amount(row).text(), packs.amount(row).text(), loose.amount(row).text()};
    }

    Column item, name, count, cartons, packs, loose;
};

// What the rows say before a sheet takes their place.
QSet<QStringList> goodsOf(GridTable& grid) {
    const GoodsColumns goods(grid);
    QSet<QStringList> known;
    for (const int row : grid.dataRows()) known << goods.named(row) << goods.counted(row) << goods.packed(row);
    return known;
}

// A quantity stands there twice, in pieces and in packs. The one that was changed in the sheet is meant.
void followChange(GridTable& grid, const GoodsColumns& goods, int row, const QSet<QStringList>& before) {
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
void completeGoods(GridTable& grid, const QSet<QStringList>& before) {
    const GoodsColumns goods(grid);
    const Column &item = goods.item, &name = goods.name, &count = goods.count, price = Column::byField(grid, u"Fi"),
                 amount = Column::byField(grid, u"Price");
    const auto isWorkedOut = [&](const Column& column) {
        return column.exists() && grid.column(column.index()).ReadOnly;
    };
    const bool hasAmounts = count.exists() && price.exists() && isWorkedOut(amount),
               hasNames = item.exists() && isWorkedOut(name) && !grid.column(item.index()).ReadOnly;
    const int column = grid.currentCol(), row = grid.currentRow();
    for (const int each : grid.dataRows()) {
        const bool isNamed = !hasNames || before.contains(goods.named(each));
        const QString known = isNamed ? QString() : nameOfItem(item.text(each)), priceOfSheet = price.text(each);
        if (!known.isEmpty() && known != name.text(each)) {
            leaveCell(grid, item.index(), each);
            if (!priceOfSheet.isEmpty()) price.set(each, priceOfSheet);
        }
        if (goods.loose.exists() && grid.column(goods.loose.index()).Visible()) followChange(grid, goods, each, before);
        const bool hasAmount = !amount.text(each).isEmpty() || item.text(each).isEmpty();
        if (hasAmounts && (!hasAmount || amount.amount(each) != asInvoiced(count.amount(each) * price.amount(each))))
            leaveCell(grid, price.index(), each);
    }
    grid.placeCursor(column, row);
}

}  // namespace

void importSheet(Call& call, const SheetMatch& match) {
    GridTable& grid = call.grid();
    if (call.window.CanViewOnly && !mayChange(call, Right::Edit)) return;
    const QString file =
        chooseSheet(call, {.subfolders = match != SheetMatch::ByKey, .amongExports = match == SheetMatch::ByTitle});
    if (file.isEmpty()) return;
    const bool hasRecords =
        match != SheetMatch::ByKey &&
        overlap(call.window.profile(), match == SheetMatch::ByTitle ? In::Entries | In::Documents : In::Documents);
    const std::optional<KeptRecords> records = hasRecords ? std::optional<KeptRecords>(call) : std::nullopt;
    const QSet<QStringList> before = goodsOf(grid);
    if (!take(call, match, readSheet(file, 1))) return;
    if (records) records->giveBack();
    grid.CalCulateFooter();
    completeGoods(grid, before);
}
