/*
 * Sells an item by its id: sellItem() reads it from the company's records, lets beginNextInvoice()
 * decide which paper gets it, and hands the row to takeTouched(). That one counts or weighs the
 * item and calls back to fill the row's other cells. The row's total and the header's totals come
 * last, since they need the final quantity and price.
 */
#include "forms/document/goods/TouchedItem.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/PaperFields.h"
#include "forms/document/commands/Percentages.h"
#include "forms/document/commands/appending/Source.h"
#include "forms/document/goods/RowOfItem.h"
#include "forms/document/goods/Scan.h"
#include "forms/document/goods/Weighing.h"
#include "forms/frame/Typist.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Column of Material that has the prices for a kind of sale. "": none has, so the row's price isn't set.
QString priceList(const QString& saleKind) {
    // No kind, 0 and 1 use M3, and 2 to 5 use M12 to M15: "4" gives "M14". Text that isn't a
    // number becomes 0 and gets no list. Whatever is answered here must be among the columns that
    // sellItem() selects.
    if (saleKind.isEmpty() || saleKind == u"0" || saleKind == u"1") return "M3";
    const int kind = saleKind.toInt();
    return kind >= 2 && kind <= 5 ? QStringLiteral("M%1").arg(10 + kind) : QString();
}

}  // namespace

void addUp(const DocumentCall& call) {
    GridTable& grid = call.grid();
    const Column price = Column::byName(grid, u"Fi"), count = Column::byName(grid, u"FCount");
    Amount sum;
    for (const int row : grid.dataRows()) sum += price.amount(row) * count.amount(row);
    if (sum.isZero()) return;

    const auto header = [&](QStringView field) { return amountOrZero(call.header(field)); };
    const auto percent = [&](QStringView field) { return sum * header(field) / Amount(100); };
    // Answers the amount as it was rounded for the header, so that the totals agree with the
    // figures on show.
    const auto show = [&](QStringView field, Amount amount) {
        const QString text = FormatRoundNumber(WithDecimals, amount.toDouble());
        call.setHeader(field, text);
        return amountOrZero(text);
    };
    // A discount that was typed as a percentage has that amount in T0 already.
    const Amount fixed = followsSum(call, u"T0") ? Amount() : header(u"T0");
    const Amount discount = show(u"Takhfif", fixed + show(u"T0DR", percent(u"T0D")));
    const Amount charges = show(u"Hazineh", header(u"H0") + show(u"H0DR", percent(u"H0D")));
    // Taken from the sum before discount and charges, and only in a paper that has the field.
    const Amount tax = call.hasHeader(u"SumArzesh") ? percent(u"ArzeshAfzoode") : Amount();
    call.setHeader(u"SumArzesh", tax.text());
    // A sum of 1000 with a discount of 50 and 10%, charges of 20 and a tax of 9% gives 1000 + 20 -
    // 150 + 90 = 960, if rounding changes nothing.
    for (const QStringView total : {invoiceMoney::total, invoiceMoney::onAccount})
        call.setHeader(total, (sum + charges - discount + tax).text());
}

int takeTouched(const DocumentCall& call, const Column& item, int row, const std::function<void(int row)>& fill) {
    GridTable& grid = call.grid();
    const Column count = Column::byName(grid, u"FCount");
    const bool isNew = row == 0;
    // Read before `fill` runs, which may overwrite the quantity.
    const Amount before = isNew ? Amount() : count.amount(row);
    if (isNew) {
        // An empty last row is used before another one is appended.
        if (!item.text(grid.rowCount() - 1).isEmpty()) grid.AppendRow();
        row = grid.rowCount() - 1;
    }
    fill(row);
    // A known row with 3 pieces gets 4. A new one gets 1, unless `fill` has already entered a
    // quantity.
    if (!isNew || count.amount(row).isZero()) count.set(row, (before + Amount(1)).text());
    // Only a row that had no quantity goes to the scale, whose weight then replaces the 1 set
    // above. For the same bag, countTaken() has cleared the row, so cursor and typist stay as they
    // were. An awaited weight still counts as taken.
    if (before.isZero() && countTaken(grid, row) == Weighed::SameBag) return 0;
    call.view.typist().countedOneMore(row, before);
    grid.placeCursor(count.exists() ? grid.column(count.index()).RealCol() : grid.currentCol(), row);
    grid.Modify = true;
    call.view.typist().scanned();
    return row;
}

bool sellItem(DocumentCall& call, int itemId) {
    TZyQuery found = companyRecords(
        sql("Select MaterialCode,MaterialName,M3,Mojodi,Mokhafaf1,M12,M13,M14,M15,M1 From MaterialMojodi "
            "Where MaterialId=%n",
            itemId));
    // Looked up first, so that an unknown item doesn't begin an invoice.
    if (found.atEnd()) return sayNothingFound(), false;
    if (!beginNextInvoice(call)) return false;

    const QString code = found.text(u"MaterialCode").trimmed();
    GridTable& grid = call.grid();
    call.form.chosenCodes[{"Material", code}] = itemId;
    const Column item = Column::byName(grid, u"MaterialCode"), price = Column::byName(grid, u"Fi");
    // The row is sought only now, because beginNextInvoice() may have put another paper on show.
    const int row = takeTouched(call, item, rowOfItem(call, item, code), [&](int into) {
        // Fields go to the row columns of the same name; those that have another name there follow
        // one by one.
        for (int field = 0; field < found.fieldCount(); ++field)
            grid.SetByName(found.fieldName(field), into, found.text(field));
        grid.SetByName(itemAbbreviation, into, found.text(u"Mokhafaf1"));
        grid.SetByName(u"MaterialUnit", into, found.text(u"M1"));
        const QString list = priceList(call.header(u"KindSale")),
                      listed = list.isEmpty() ? QString() : found.text(list);
        grid.SetByName(u"FiList", into, listed);
        if (!amountOrZero(listed).isZero()) price.set(into, listed);  // a price of 0 would mean free goods
    });
    if (row == 0) return false;
    // Multiplied only after takeTouched(), as the quantity may now be a weight.
    grid.SetByName(u"Price", row, (price.amount(row) * Column::byName(grid, u"FCount").amount(row)).text());
    call.setHeader(u"CurrentRemain", found.text(u"Mojodi"));
    addUp(call);
    return true;
}
