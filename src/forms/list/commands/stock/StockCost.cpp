// What the goods of a list's rows are worth. The filter gives the day and the store, and the store counts only once.
#include "posting/costing/StockCost.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/stock/CostLayers.h"
#include "actions/engines/stock/CostLedger.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "dialogs/details/PurchasePrices.h"
#include "forms/list/commands/stock/StockRow.h"
#include "posting/costing/StockValue.h"
#include "session/Markers.h"

#include <deque>

namespace {

struct Valuation {
    decltype(&GetStockFifoValueGha) secondStock = nullptr;  // null: the first stock
    bool keepsStore = false;
};

void valueStock(ListCall& call, const Valuation& rule) {
    const auto second = rule.secondStock;
    FilterAnswer& filter = call.form.filter;
    const QString date = reportDate(filter);
    const Items items = commaItems(call.p1);
    const QString kind = second || items.size() == 5 ? items[4].trimmed() : QString();
    const int priceKind = int(CleanTextToInt64(kind.contains(u'[') ? ResolvePlaceholder(kind) : kind));
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        const QString code = row.text(items[0]);
        const Items stock = itemsOf(second ? second(code, date, priceKind, items[5], items[6], filter.FilterStoreCode)
                                           : GetStockFifoValue(code, date, priceKind, filter.FilterStoreCode),
                                    u";");
        row.set(items[3], stock[1]);
        row.set(items[1], stock[0]);
        row.set(items[2], numberIn(stock[1]) / numberIn(stock[0]));
    });
    if (!rule.keepsStore) filter.FilterStoreCode.clear();
}

void priceCounts(ListCall& call, const bool& onShow) {
    FilterAnswer& filter = call.form.filter;
    const QString date = filterDateOr(filter.FilterDateFrom);
    const Items items = commaItems(call.p1);
    const int priceKind = int(CleanTextToInt64(items[6]));
    GridTable& table = onShow ? call.grid() : call.memory();
    const auto column = [&](int item) { return Column::byName(table, items[item]); };
    const Column account = column(0), code = column(1), count = column(2), price = column(3);
    const CostingScope scope;
    forEachStockRow(table, [&](const StockRow& row) {
        price.set(row.number,
                  GetFifoPriceForCount(account.text(row.number), code.text(row.number), date, count.text(row.number),
                                       items[4].trimmed(), items[5].trimmed(), priceKind, filter.FilterStoreCode));
    });
    filter.FilterStoreCode.clear();
}

struct NewYearPrice {
    bool allStores = false;
    bool keepsStore = false;  // that of the filter, where the script names none
};

void priceForNewYear(ListCall& call, const NewYearPrice& rule) {
    const Items target = itemsOf(commaItems(call.p1)[0], u"-");
    FilterAnswer& filter = call.form.filter;
    const QString date = filter.FilterDateTo = QStringLiteral("2999/12/31");
    if (target.size() > 1 || !rule.keepsStore)
        filter.FilterStoreCode = target.size() > 1 ? call.value(target[1]) : QString();
    const int kind = chosenPriceKind();
    if (kind != 0 && kind != 1 && kind != 3) return;
    const Column price = Column::byName(call.grid(), target[0]);
    forEachStockRow(call.grid(), [&](const StockRow& row) {
        const Items stock = itemsOf(rule.allStores ? GetStockFifoValueAllStores(row.item(), date, kind)
                                                   : GetStockFifoValue(row.item(), date, kind, filter.FilterStoreCode),
                                    u";");
        if (rule.allStores)
            price.set(row.number, row.amount(u"FCount").isZero() ? QStringLiteral("0") : stock[1]);
        else
            price.set(row.number, roundedText(numberIn(stock[1]) / numberIn(stock[0])));
    });
}

// Takes from the oldest rows of `lots`, and answers the unit cost; what they can't cover counts at no price.
std::optional<QString> takeFromLots(GridTable& table, std::deque<int>& lots, Amount count) {
    Amount need = count, cost;
    while (!lots.empty()) {
        const StockRow lot{table, lots.front()};
        const Amount held = lot.amount(u"FFCount"), taken = std::min(held, need);
        lot.set(u"FFCount", held - taken);
        if (held == taken) lots.pop_front();
        if (taken == count && need == count) return lot.text(u"Fi");
        cost += lot.amount(u"Fi") * taken;
        need -= taken;
        if (need.isZero()) return roundedText(cost / count);
    }
    return cost.isZero() ? std::nullopt : std::optional(roundedText(cost / count));
}

void recostIssues(ListCall& call) {
    const Items items = commaItems(call.p1);
    const KindList in(items[0]), out(items[1]);
    QHash<QString, std::deque<int>> lots;
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        if (in.contains(row.kind()) && !row.amount(u"FFCount").isZero()) lots[row.item()].push_back(row.number);
    });
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        if (!out.contains(row.kind())) return row.set(u"Tag", "1");
        if (const auto cost = takeFromLots(row.table, lots[row.item()], row.amount(u"FFCount"))) row.set(u"FiT", *cost);
        if (row.amount(u"Fi") == row.amount(u"FiT")) row.set(u"FiT", "0");
        if (row.text(u"FiT") == u"0") row.set(u"Tag", "1");
    });
}

// Numbers of documents start anew each year: a row without a year of its own is of the active one. One document may
// have an item twice, at two costs: only the row's key tells them apart.
void storeCosts(ListCall& call) {
    const KindList kinds(call.p1);
    TZyQuery& query = DmHesab().QryProcedure;
    sqlserver::Transaction transaction(*query.connection());
    forEachStockRow(call.grid(), [&](const StockRow& row) {
        if (!kinds.contains(row.kind()) || row.amount(u"FiT").isZero()) return;
        const QString cost = row.amount(u"FiT").text(), year = row.text(u"SanadYear"), key = row.text(u"FacCode");
        query.RunSQL(
            sql(u"Update FactorRow Set Fi=%n,Price=%n*FCount Where FactorNum=%n And MaterialCode=%s "
                u"And AType=%n And SanadYear=%n%c",
                cost, cost, row.amount(u"FactorNum").text(), row.item(), row.kind(),
                year.isEmpty() ? session().ActiveYear : year,
                key.isEmpty() ? QString() : sql(u" And FacCode=%n", StripSeparators(key))));
    });
    transaction.commit();
}

Amount averageSale(const TZyQuery& line) {
    const Amount sold = amountOf(line, u"SellCnt");
    return sold.isZero() ? amountOf(line, u"Sell") : amountOf(line, u"Sell") / sold;
}

void runCosts(ListCall& call) {
    const LedgerRun run(call.p1);
    const QString date = reportDate(call.form.filter);
    updateCostLedger(run, {.invalidCodeStops = true});
    if (run.name == u"Sood") return;
    const auto rows = firstRowOfItems(call.memory());
    for (TZyQuery line = lastLedgerLines(run.name, date); !line.atEnd(); line.next()) {
        const StockRow row{call.memory(), rows.value(line.text(u"MaterialCode").trimmed())};
        if (row.number == 0) continue;
        const Amount sold = amountOf(line, u"SellCnt"), cost = amountOf(line, u"Buy"), sales = amountOf(line, u"Sell");
        row.set(u"Tag", "1");
        row.set(u"T1", sold);
        row.set(u"FF1", averageSale(line));
        row.set(u"KK1", cost);
        row.set(u"K1", cost * sold);
        row.set(u"F1", sales);
        row.set(u"S1", sales - numberIn(roundedText(cost * sold)));
    }
}

// What the user enters is the cost that the cost ledger takes for an item until its first purchase.
void askMissingPrices(ListCall& call) {
    TZyQuery books = companyQuery();
    const QString statement =
        sql(u"Declare @sanadyearIN nvarchar(15),@factordateIN nvarchar(20) Set @sanadyearIN=%s Set @factordateIN=%s %c",
            session().ActiveYear, reportDate(call.form.filter),
            call.p1.trimmed().isEmpty() ? QStringLiteral("Select * From TmpNoBuy") : call.p1);
    books.RunSQL("Delete From TmpNoBuy");
    if (!call.p2.trimmed().isEmpty()) return void(books.RunSQL(statement));
    const TZyQuery goods = companyRecords(statement);
    if (goods.atEnd() || !hasRight(call, Right::Edit)) return;  // the report goes on without them
    const auto prices = askPurchasePrices(goods);
    sqlserver::Transaction transaction(DmHesab().connection());
    for (const auto& [item, price] : prices) {
        books.RunSQL(sql(u"Update FactorRow Set MS5=%n Where MaterialCode=%s", price.text(), item));
        books.RunSQL(sql(u"Update TmpNoBuy Set KK1=%n Where MaterialCode=%s", price.text(), item));
    }
    transaction.commit();
}

void copyLedgerLines(ListCall& call) {
    const QString name = call.p1.contains(u',') ? commaItems(call.p1)[4] : QString();
    TZyQuery lines =
        companyRecords(sql(u"Select FacCode,Sell,SellCnt,Buy,Buyfifo,fifo2 From TmpRep Where spname=%s", name));
    QHash<QString, std::array<Amount, 4>> figures;
    for (; !lines.atEnd(); lines.next())
        figures[lines.text(u"FacCode")] = {amountOf(lines, u"Buyfifo"), averageSale(lines), amountOf(lines, u"Buy"),
                                           amountOf(lines, u"fifo2")};
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        const auto ofRow = figures.value(row.amount(u"FacCode").text());
        for (size_t index = 0; const char16_t* field : {u"FifoB", u"AvgS", u"AvgB", u"fifo2"})
            row.set(field, ofRow[index++]);
    });
}

void costItemCard(ListCall& call) {
    const Items kinds = call.p1.contains(u',') ? commaItems(call.p1) : Items({call.p1, call.p2});
    CostLayers lots;
    Amount fifo, average, before, bought, sales, sold;
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        const QString kind = row.text(u"AType");
        const Amount count = std::max(row.amount(u"FCount"), -row.amount(u"FCount"));
        const Amount price = row.amount(u"Price"), stock = row.amount(u"Pmmon");
        if (!kind.isEmpty() && kinds[1].contains(kind)) lots.putBack(count);
        if (!kind.isEmpty() && kinds[0].contains(kind)) {
            if (!count.isZero()) fifo = lots.receive(count, row.amount(u"Fi"));
            average = average.isZero() ? price / count : (price + before * average) / stock;
            bought += count;
        } else if (kind == u"9") {
            fifo = lots.issue(count, CostLayers::Shortage::IsForgotten).value_or(fifo);
            sales += price;
            sold += count;
        }
        if (stock <= Amount()) {
            average = sales = bought = sold = {};
            lots.emptyOldest();
        }
        row.set(u"AvgS", sales / sold);
        row.set(u"AvgB", bought.isZero() ? Amount() : average);
        row.set(u"FifoB", fifo);
        before = stock;
    });
}

void averagePurchase(ListCall& call) {
    const Items items = commaItems(call.p1);
    const QString view = items[2].trimmed() == u"0" ? "FactorInfo" : "FactorInfoGha";
    const auto rows = companyRecords(
        sql(u"Select MaterialCode,Sum(Price) As Total,Sum(FCount) As Units From %i Where (%c) And FactorDate<=%s%c "
            u"Group By MaterialCode",
            view, call.form.ExpandSqlText(items[1], true), reportDate(call.form.filter),
            andFilteredStore(call.form.filter)));
    QHash<QString, Amount> averages;
    for (TZyQuery sums = rows; !sums.atEnd(); sums.next())
        averages[sums.text(u"MaterialCode").trimmed()] = amountOf(sums, u"Total") / amountOf(sums, u"Units");
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        if (!averages.contains(row.item())) return;
        row.set(items[0], averages[row.item()]);
        if (roundedText(averages[row.item()]) != u"0") return;
        row.set(
            items[0],
            amountOf(companyRecords(sql(u"Select M2 From Material Where MaterialCode=%s", row.item())), u"M2").text());
    });
}

struct NewestRow {
    const char* order;
    bool namesItemColumn = true;  // else it is MaterialCode; a list without that holds all items, in their order
};

void lastPurchase(ListCall& call, const NewestRow& rule) {
    if (isSet(Marker::NoLastPrice)) return;
    const Items items = commaItems(call.p1), names = itemsOf(items[3], u"-");
    const QString field = names.value(1, names[0]);
    const Column target = Column::byName(call.active(), names[0]);
    TZyQuery moves =
        companyRecords(sql(u"Select MaterialCode,%i As Wanted From %c fr Where SanadYear=%n And (%c) Order By %c",
                           field, items[0], session().ActiveYear, items[1], rule.order));
    QHash<QString, QString> last;
    for (; !moves.atEnd(); moves.next()) last[moves.text(u"MaterialCode").trimmed()] = moves.text(u"Wanted");
    const Column code = Column::byName(call.active(), rule.namesItemColumn ? items[2] : QStringLiteral("MaterialCode"));
    const QStringList byPlace =
        !rule.namesItemColumn && !code.exists()
            ? DmHesab().QryProcedure.ExecSQL("Select MaterialCode From MaterialMojodi Order By MaterialCode",
                                             "MaterialCode")
            : QStringList();
    forEachStockRow(call.active(), [&](const StockRow& row) {
        const QString value = last.value(byPlace.value(row.number - 1, code.text(row.number)));
        if (CleanTextToReal(value) != 0) target.set(row.number, value);
    });
}

constexpr char firstForm[] = "item column, count column, average column, value column[, price kind, or [FiExecute]]";
constexpr char countForm[] = "account column, item column, count column, column, in kinds, out kinds, price kind";
constexpr char secondForm[] =
    "item column, count column, average column, value column, price kind, in kinds, out kinds";

}  // namespace

extern const Commands listStockCostCommands = {
    {"MojodiFifo", In::List, firstForm,
     "Writes each item's stock and its cost, first in first out, at the filter's last date", with(valueStock, {})},
    {"MojodiFifo", In::List2, firstForm, "The same; the filter's store stays chosen",
     with(valueStock, {.keepsStore = true})},
    {"MojodiFifoGh", In::List, secondForm, "The same for the second stock", with(valueStock, {GetStockFifoValueGha})},
    {"MojodiFifoGh", In::List2, secondForm, "The same for the second stock; the filter's store stays chosen",
     with(valueStock, {.secondStock = GetStockFifoValueGha, .keepsStore = true})},
    {"MojodiFifoGhAvg", In::List, secondForm, "The second stock at its moving average",
     with(valueStock, {GetStockFifoValueGha3})},
    {"MojodiFifoSha", In::List, countForm,
     "Writes the unit cost, first in first out, of each row's quantity at the filter's first date",
     with(priceCounts, false)},
    {"MojodiFifoShaSgMain", In::List, countForm, "The same in the grid", with(priceCounts, true)},
    {"SetFiNewYear", In::List, "column[-value name of the store]",
     "Writes the unit cost of the stock at the year's end", with(priceForNewYear, {})},
    {"SetFiNewYear", In::List2, "column[-value name of the store]", "The same, by default in the filter's store",
     with(priceForNewYear, {.keepsStore = true})},
    {"SetFiNewYearNoAnbar", In::List, "column", "The same over all stores, for rows that have a quantity",
     with(priceForNewYear, {.allStores = true})},
    {"TajdidMohasebat", In::Lists, "in kinds, out kinds",
     "Costs the issues first in first out into FiT, and tags the rows that need no change", recostIssues},
    {"RefreshFi", In::Lists, "kinds", "Stores FiT as the price of the documents' rows", needs(Right::Edit, storeCosts)},
    {"SPMojodiAvgN93", In::List, "purchase kinds, return kinds, sale kinds, further kinds, name[, name column]",
     "Brings the cost ledger up to date and writes each item's profit", runCosts},
    {"ShowAvgCostNoBuy", In::List, "statement that lists the goods; anything: it is only run",
     "Asks for the purchase prices of goods that were sold without one, and stores them", askMissingPrices},
    {"AvgCostLine", plainLists, ",,,, name", "Copies the cost ledger's figures into the movements", copyLedgerLines},
    {"AvgCostLineokold", In::List, "purchase kinds; return kinds",
     "Works out average and first-in costs down one item's card", costItemCard},
    {"FiAvg", In::List, "column, condition, 0 for the first stock", "Writes each item's average price",
     averagePurchase},
    {"LastFi", In::List, "table, condition, item column, column[-field]",
     "Writes a field of each item's newest row of the year", with(lastPurchase, {"FactorDate,FacCode"})},
    {"LastFi", In::List2, "table, condition, item column, column[-field]",
     "The same from the document with the highest number", with(lastPurchase, {"FactorNum"})},
    {"ZembrakLastFi", In::List, "table, condition, , column[-field]", "The same from the row that was entered last",
     with(lastPurchase, {.order = "FacCode", .namesItemColumn = false})},
};
