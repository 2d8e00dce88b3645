// What the rows of a stored sale have earned: their price less what the goods cost that left with them, by the costing
// of all reports.
#include "catalog/DocumentKinds.h"
#include "forms/list/engines/RowWalk.h"
#include "posting/costing/StockValue.h"
#include "session/NumberFormat.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"

namespace {

constexpr Phrase discount{u"تخفیف", u"Discount", u"الخصم"};
constexpr Phrase unknownCost{u"بهای خرید نامعلوم", u"Cost not known", u"التكلفة غير معلومة"};

// Works on the active table and writes into the three columns named in the first parameter. The
// first pass gathers item codes, so that services get their unit costs in one call; the second
// looks up the remaining goods row by row.
void writeProfits(ListCall& call) {
    GridTable& rows = call.active();
    const auto column = [&](QStringView name) { return Column::byField(rows, name); };
    const Column item = column(u"MaterialCode"), day = column(u"FactorDate"), count = column(u"FCount"),
                 key = column(u"FacCode"), price = column(u"Price"), name = column(u"MaterialName");
    const auto [cost, profit, note] = fieldsOf<3>(rows, commaItems(call.p1));
    const CostingScope readsOnce(day.text(1));
    QStringList items;
    forRows(rows, [&](int row) { items << item.text(row).trimmed(); });
    const QHash<QString, Amount> services = unitCostsOfServices(items);
    forRows(rows, [&](int row) {
        // Trimmed as in the first pass, so that the code matches its key in services.
        const QString code = item.text(row).trimmed();
        if (code.isEmpty()) {
            name.set(row, discount.text());
            // The price passes unchanged into the profit, and no cost is written.
            return profit.set(row, price.text(row));
        }
        const auto unit = services.contains(code) ? services.value(code)
                                                  : knownCostOfIssue(code, day.text(row), count.amount(row), saleKind,
                                                                     int(wholeNumber(key, row)));
        // Cost and profit stay untouched, so an unknown cost can't pass for a cost of zero.
        if (!unit) return note.set(row, unknownCost.text());
        // Rounded before the subtraction, so cost and profit add up to the price: 4 pieces at 12.5
        // cost 50, and a price of 70 leaves 20.
        const Amount whole = (*unit * count.amount(row)).rounded(numberFormat().roundSanad);
        cost.set(row, whole.text());
        profit.set(row, (price.amount(row) - whole).text());
    });
}

}  // namespace

extern const Commands listInvoiceProfitCommands = {
    {"ProfitOfSales", In::PlainLists, "cost column, profit column, note column",
     "Writes what the goods of each stored sales row have cost and earned; without a known cost the note says so. A row "
     "without an item is the discount",
     writeProfits},
};
