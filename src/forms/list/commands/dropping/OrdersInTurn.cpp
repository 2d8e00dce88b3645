// Which customers' orders can be fetched, when several want the same goods.
#include "actions/Command.h"
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "catalog/OwnQueries.h"
#include "forms/list/ListCall.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Keeps the orders that the stock can fill, in their turn. A filled order takes its goods, also one that the list
// doesn't show. An order that can't be filled holds nothing back.
void keepOrdersInTurn(ListCall& call) {
    struct Want {
        QString item;
        Amount rest;
    };
    std::vector<std::pair<QString, std::vector<Want>>> orders;  // by date
    QHash<QString, Amount> stock;
    TZyQuery goods = companyRecords("Select MaterialCode,Stock From GoodsForOrders");
    for (; !goods.atEnd(); goods.next())
        stock.insert(goods.text(0).trimmed().toLower(), amountOrZero(goods.text(1)).rounded(6));
    TZyQuery rests =
        companyRecords(sql("Select FactorId,MaterialCode,Rest From OrderedGoods Where SanadYear=%n Order By "
                           "FactorDate,FactorNum,FactorId",
                           session().ActiveYear));
    for (; !rests.atEnd(); rests.next()) {
        const QString order = rests.text(0), item = rests.text(1).trimmed().toLower();
        if (orders.empty() || orders.back().first != order) orders.push_back({order, {}});
        orders.back().second.push_back({item, amountOrZero(rests.text(2))});
    }
    QSet<QString> ready;
    for (const auto& [order, wants] : orders) {
        if (!std::ranges::all_of(wants, [&](const Want& want) { return want.rest <= stock[want.item]; })) continue;
        ready << order;
        for (const Want& want : wants) stock[want.item] -= want.rest;
    }
    const Column id = Column::byField(call.grid(), call.p1);
    const int shown = dataRowCount(call.grid());
    call.state.TableIsEmpty = keepRows(call.grid(), [&](int row) { return ready.contains(id.text(row)); }) >= shown;
}

}  // namespace

extern const Commands listOrderTurnCommands = {
    {"OrdersInTurn", In::List, "column of the order's id",
     "Keeps the orders on show whose goods are still there when all older ones have taken theirs", keepOrdersInTurn},
};
