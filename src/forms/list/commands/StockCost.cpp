// What the goods of a list's rows are worth. The filter gives the day and the store, and the store counts only once.
#include "actions/Command.h"
#include "actions/engines/CostLedger.h"
#include "actions/engines/Sides.h"
#include "forms/list/ListCall.h"
#include "posting/costing/StockValue.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

void valueStock(ListCall& call) {
    const QString date = reportDate();
    const Items items = commaItems(call.p1);
    const auto column = [&](int item) { return Column::byField(call.memory(), items[item]); };
    const Column code = column(0), count = column(1), average = column(2), value = column(3);
    const int priceKind = items.size() == 5 ? int(CleanTextToInt64(items[4])) : 0;
    services().waiting->startRows(call.memory().rowCount());
    for (int row = 1; row < call.memory().rowCount(); ++row) {
        services().waiting->stepRows(row);
        const Items stock = itemsOf(GetStockFifoValue(code.text(row), date, priceKind), u";");
        count.set(row, stock[0]);
        value.set(row, stock[1]);
        average.set(row, roundedText(Amount(CleanTextToReal(stock[1])) / Amount(CleanTextToReal(stock[0]))));
    }
    filterState().FilterStoreCode.clear();
}

const Command commands[] = {
    {"MojodiFifo", In::List | In::List2, "item column, count column, average column, value column[, price kind]",
     "Writes each item's stock and its cost, first in first out, at the filter's last date", valueStock},
};

}  // namespace

CommandFamily listStockCostCommands() {
    return {"Stock and its cost", commands};
}
