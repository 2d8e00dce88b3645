// What the differences of a stock count are worth: what is missing costs what the stock's value loses by it.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/OneStore.h"
#include "posting/costing/StockValue.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// The row by which a stored sheet moves the item already, if it does.
std::optional<int> movingRow(const QString& sheet, const QString& item) {
    const QString row = companyQuery().ExecSQLScaler(
        sql("Select Max(FacCode) As Own From FactorRow Where FactorId=%n And MaterialCode=%s And FCount>0", sheet,
            item),
        "Own");
    return row.isEmpty() ? std::nullopt : std::optional(row.toInt());
}

// The procedure BookCounts compares with the same stock, and only rows whose count, store or day is new.
void costDifferences(DocumentCall& call) {
    GridTable& grid = call.grid();
    const auto column = [&](QStringView name) { return Column::byField(grid, name); };
    const Column item = column(u"MaterialCode"), counted = column(call.p1), cost = column(call.p2),
                 inBooks = column(u"FC4"), surplus = column(u"Ezaf"), day = column(u"FC8"),
                 store = column(u"AnbarCodeD2"), several = column(u"FC1");
    const QString date = call.header(u"FactorDate"), ofStore = call.value(call.p3).trimmed(),
                  sheet = QString::number(CleanTextToInt64(call.header(u"FactorId")));
    QStringList items;
    for (const int row : grid.dataRows()) items += item.text(row).trimmed();
    const auto place = [&](int row) {
        const QString stores = store.text(row) == ofStore ? several.text(row) : QString();
        const bool countsAll = stores.isEmpty() ? optionIs(u"MultiAnbar", u"no") : stores == u"no";
        return countsAll ? sql("IsNull(AnbarColCode,'')<>%s", customersStore) : sql("AnbarColCode=%s", ofStore);
    };
    const CostingScope readsAhead(items);
    for (const int row : grid.dataRows()) {
        const QString code = item.text(row).trimmed();
        if (code.isEmpty() || counted.text(row).isEmpty()) continue;
        const Amount difference = counted.amount(row) - inBooks.amount(row);
        if (day.text(row) == date && store.text(row) == ofStore &&
            magnitude(difference - surplus.amount(row)) <= Amount(0.0005))
            continue;
        const Amount stock = amountOrZero(companyQuery().ExecSQLScaler(
            sql("Select Sum(FCountSign) As Stock From FactorRow Where %c And MaterialCode=%s And "
                "FactorDate<=%s And FactorId<>%n",
                place(row), code, date, sheet),
            "Stock"));
        const double unitCost = costOfIssue(code, date, magnitude(counted.amount(row) - stock), movingRow(sheet, code));
        cost.set(row, Amount(unitCost).rounded(6).text());
    }
}

}  // namespace

extern const Commands documentCountCostCommands = {
    {"CostCounts", In::Documents, "counted column; cost column; value of the store",
     "Writes what a unit of each new difference to the books costs, as the stock is valued", costDifferences},
};
