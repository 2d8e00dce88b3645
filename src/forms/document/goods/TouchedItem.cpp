#include "forms/document/goods/TouchedItem.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "forms/document/commands/appending/Source.h"
#include "forms/document/goods/RowOfItem.h"
#include "forms/document/goods/Scan.h"
#include "forms/document/goods/Weighing.h"
#include "forms/frame/Typist.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// "": a kind that has no list, so the row keeps its price.
QString priceList(const QString& saleKind) {
    if (saleKind.isEmpty() || saleKind == u"0" || saleKind == u"1") return "M3";
    const int kind = saleKind.toInt();
    return kind >= 2 && kind <= 5 ? QStringLiteral("M%1").arg(10 + kind) : QString();
}

void addUp(const DocumentCall& call) {
    GridTable& grid = call.grid();
    const Column price = Column::byName(grid, u"Fi"), count = Column::byName(grid, u"FCount");
    Amount sum;
    for (const int row : grid.dataRows()) sum += price.amount(row) * count.amount(row);
    if (sum.isZero()) return;

    const auto header = [&](QStringView field) { return amountOrZero(call.header(field)); };
    const auto percent = [&](QStringView field) { return sum * header(field) / Amount(100); };
    const auto show = [&](QStringView field, Amount amount) {
        const QString text = FormatRoundNumber(WithDecimals, amount.toDouble());
        call.setHeader(field, text);
        return amountOrZero(text);
    };
    const Amount discount = show(u"Takhfif", header(u"T0") + show(u"T0DR", percent(u"T0D")));
    const Amount charges = show(u"Hazineh", header(u"H0") + show(u"H0DR", percent(u"H0D")));
    const Amount tax = call.hasHeader(u"SumArzesh") ? percent(u"ArzeshAfzoode") : Amount();
    call.setHeader(u"SumArzesh", tax.text());
    for (const QStringView total : {u"C1", u"C5"}) call.setHeader(total, (sum + charges - discount + tax).text());
}

}  // namespace

void goToCount(GridTable& grid, int row) {
    const TZyColumn* count = grid.ColumnByName(u"FCount");
    grid.placeCursor(count && count->RealCol() > 0 ? count->RealCol() : grid.currentCol(), row);
}

bool sellItem(DocumentCall& call, const QString& code) {
    TZyQuery item = companyRecords(
        sql("Select MaterialCode,MaterialName,M3,Mojodi,Mokhafaf1,M12,M13,M14,M15,M1 From MaterialMojodi "
            "Where MaterialCode=%s",
            code));
    if (item.atEnd()) return sayNothingFound(), false;
    if (!beginNextInvoice(call)) return false;

    GridTable& grid = call.grid();
    const std::optional<Amount> weight = isWeighed(code) ? weigh(grid, lastRowInUse(grid)) : Amount();
    if (!weight) return false;
    const Column count = Column::byName(grid, u"FCount"), price = Column::byName(grid, u"Fi");
    int row = rowOfItem(call, Column::byName(grid, u"MaterialCode"), code.trimmed());
    const Amount before = row > 0 ? count.amount(row) : Amount();
    if (row > 0) {
        count.set(row, (count.amount(row) + Amount(1)).text());
    } else {
        if (!grid.GetByName(u"MaterialCode", grid.rowCount() - 1).trimmed().isEmpty()) grid.AppendRow();
        row = grid.rowCount() - 1;
        if (!weight->isZero()) count.set(row, weight->text());
    }
    if (count.amount(row).isZero()) count.set(row, "1");
    call.view.typist().countedOneMore(row, before);
    for (int field = 0; field < item.fieldCount(); ++field)
        grid.SetByName(item.fieldName(field), row, item.text(field));
    grid.SetByName(u"Fc10", row, item.text(u"Mokhafaf1"));
    grid.SetByName(u"MaterialUnit", row, item.text(u"M1"));
    const QString list = priceList(call.header(u"KindSale")), listed = list.isEmpty() ? QString() : item.text(list);
    grid.SetByName(u"FiList", row, listed);
    if (!amountOrZero(listed).isZero()) price.set(row, listed);  // a 0 would be a gift
    grid.SetByName(u"Price", row, (price.amount(row) * count.amount(row)).text());

    grid.Modify = true;
    goToCount(grid, row);
    call.view.typist().scanned();
    grid.CalCulateFooter();
    call.noteCurrentItem();
    call.setHeader(u"CurrentRemain", item.text(u"Mojodi"));
    addUp(call);
    return true;
}
