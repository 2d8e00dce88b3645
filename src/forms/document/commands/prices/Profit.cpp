// Commands that show the profit of an invoice, or write that of a row: the sale less the last purchase price, the
// item's stored cost or the average of the cost ledger.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/stock/CostLedger.h"
#include "actions/engines/stock/LastPrice.h"
#include "catalog/BookLanguage.h"
#include "catalog/DocumentKinds.h"
#include "forms/document/commands/LookUps.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// The sum is put in place of %1. The Persian text names the currency itself, and the other two
// rely on withMoneyName().
constexpr Phrase invoiceProfit{u" سود فاکتور : %1 ریال ", u"Profit of the invoice: %1", u"ربح الفاتورة: %1"};

using RowProfit = Amount (*)(GridTable& grid, int row, const QString& item);

// Margin of a grid row: a price of 120 over a cost of 100 for 3 pieces gives (120 - 100) * 3 = 60.
// A cost text without an amount counts as 0, so the row's whole sale of 360 is then profit.
Amount marginOver(const QString& unitCost, GridTable& grid, int row) {
    return (Column::byField(grid, u"Fi").amount(row) - amountOrZero(unitCost)) *
           Column::byField(grid, u"FCount").amount(row);
}

// Opening stock counts as a purchase here, so an item that hasn't been bought since still has a
// cost.
Amount overLastPurchase(GridTable& grid, int row, const QString& item) {
    return marginOver(priceHistory({item, sql("AType In (%n,%n)", openingKind, purchaseKind), 1}).text(u"Fi"), grid,
                      row);
}

// M2 is read when the profit is worked out, so the same invoice can show another profit once the
// item's M2 has changed.
Amount overStoredCost(GridTable& grid, int row, const QString& item) {
    return marginOver(codeTableValue("Material", "M2", item), grid, row);
}

// The sale is read from the stored row, since the sales amount in the cost ledger is a running total.
Amount overLedgerAverage(GridTable& grid, int row, const QString& item) {
    // The count comes from the ledger too, not from the grid. Sale is the amount of the whole row,
    // while Buy is for one piece: a sale of 500 with 5 pieces at 80 leaves 500 - 5 * 80 = 100.
    TZyQuery line = companyRecords(
        sql("Select Top 1 IsNull(r.PriceNet,r.Price) As Sale,t.Buy,t.fcount From TmpRep t Join FactorRow r On "
            "r.FacCode=t.faccode Where t.faccode=%n And t.MaterialCode=%u Order By t.id",
            grid.GetByField(u"FacCode", row), item));
    return amountOrZero(line.text(u"Sale")) - amountOrZero(line.text(u"Buy")) * amountOrZero(line.text(u"fcount"));
}

// Rounds the sum and not each row, so fractions add up: three rows of 0.4 show 1, where rounded
// rows would show 0.
void showProfit(DocumentCall& call, const RowProfit& profitOf) {
    const Column item = Column::byField(call.grid(), u"MaterialCode");
    Amount profit;
    for (const int row : call.grid().dataRows()) profit += profitOf(call.grid(), row, item.text(row));
    call.view.showBalanceNote(withMoneyName(invoiceProfit).arg(FormatThousands(profit.rounded(0).text())));
}

// The result is read before the profit is written, so it is the old value if the third parameter
// names the profit field.
void writeRowProfit(Call& call) {
    call.result = call.value(call.p3);
    const int row = call.grid().currentRow();
    const Amount profit = overStoredCost(call.grid(), row, currentCell(call, call.p1).trimmed());
    call.grid().SetByField(call.p2, row, profit.rounded(0).text());
}

}  // namespace

// SoodFactor stands here twice: the kind of form decides whether the last purchase or the stored
// cost is taken off.
extern const Commands documentProfitCommands = {
    {"SoodFactor", In::Document, "", "Shows the invoice's profit over the last purchase prices",
     with(showProfit, overLastPurchase)},
    {"SoodFactor", In::Document2 | In::QuickSale, "", "Shows the invoice's profit over the items' stored costs",
     with(showProfit, overStoredCost)},
    {"SoodFactorAvg", In::Document, "", "Shows the saved invoice's profit over the averages of the cost ledger",
     with(showProfit, overLedgerAverage)},
    {"SoodFactorRow", In::Documents, "item field; profit field; result",
     "Writes the row's profit over the item's stored cost", writeRowProfit},
    {"SPMojodiAvgN93", In::Document,
     "purchase kinds,return kinds,sale kinds,costed kinds,report[,name column[-noesabt]]",
     "Brings the cost ledger up to date",
     [](Call& call) { updateCostLedger(LedgerRun(call.p1), {.costsOnlyFurtherKinds = true}); }},
};
