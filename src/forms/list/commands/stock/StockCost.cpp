// What the goods of a list's rows are worth. The filter gives the day and the store, and the store counts only once.
#include "actions/StatementsBehind.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/stock/CalcFifoCost.h"
#include "actions/engines/stock/CostLedger.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/tokens/DateParts.h"
#include "dialogs/details/PurchasePrices.h"
#include "forms/list/commands/stock/StockRow.h"
#include "posting/costing/ItemCard.h"
#include "posting/costing/StockValue.h"
#include "session/Markers.h"
#include "sqlserver/LongReading.h"
#include "toolkit/values/AmountRules.h"

namespace {

struct Valuation {
    decltype(&GetStockFifoValueGha) secondStock = nullptr;  // null: the first stock
    bool keepsStore = false;
};

// A script that values the goods of one store, and then of all, asks the same twice where no store is chosen.
struct Valued {
    int script = 0, changes = 0;
    QStringList question;
    std::vector<StockValue> items = {};
};
Valued& lastValued() {
    static Valued last;
    return last;
}

void valueStock(ListCall& call, const Valuation& rule) {
    const auto second = rule.secondStock;
    FilterAnswer& filter = call.form.filter;
    const Items items = commaItems(call.p1);
    const QString period = second ? QString() : items.value(5);
    const bool atStart = period == u"Start", isSummed = !atStart && !period.isEmpty();
    const QString date = atStart ? dayBefore(filter.FilterDateFrom) : reportDate(filter),
                  store = filter.FilterStoreCode;
    const QString kind = second || items.size() >= 5 ? items[4].trimmed() : QString();
    const int priceKind = int(CleanTextToInt64(kind.contains(u'[') ? ResolvePlaceholder(kind) : kind));
    QStringList codes;
    QHash<QString, Amount> summed;
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        codes += row.text(items[0]).trimmed();
        if (isSummed) summed[codes.last()] = row.amount(items[1]) + row.amount(period);
    });
    const CostingScope readsAhead(codes, summed);
    Valued valued{runningScriptNumber(), sqlserver::changingBatches, codes + QStringList{date, store, kind}};
    Valued& last = lastValued();
    const bool isKnown = !second && valued.script != 0 && valued.script == last.script &&
                         valued.changes == last.changes && valued.question == last.question;
    const bool isBeforeAll = atStart && date.trimmed().isEmpty();
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        const QString code = row.text(items[0]);
        const StockValue stock = isBeforeAll ? StockValue()
                                 : isKnown   ? last.items[size_t(row.number) - 1]
                                 : second ? second(code, date, priceKind, store, KindList(items[5]), KindList(items[6]))
                                          : GetStockFifoValue(code, date, priceKind, store);
        if (!isKnown) valued.items.push_back(stock);
        row.set(items[3], stock.value.text());
        row.set(items[1], stock.count.text());
        row.set(items[2], stock.value / stock.count);
    });
    last = isKnown || second ? Valued() : std::move(valued);
    if (!rule.keepsStore) filter.FilterStoreCode.clear();
}

void priceCounts(ListCall& call, const bool& onShow) {
    FilterAnswer& filter = call.form.filter;
    const QString date = filterDateOr(filter.FilterDateFrom);
    const Items items = commaItems(call.p1);
    GridTable& table = onShow ? call.grid() : call.memory();
    const auto column = [&](int item) { return Column::byName(table, items[item]); };
    const Column account = column(0), code = column(1), count = column(2), price = column(3);
    const int priceKind = int(CleanTextToInt64(items[6]));
    const CostQuestion ofAnyRow{.rule = priceKind == movingAverageMethod ? averageCosting : fifoCosting,
                                .date = date,
                                .inputs = KindList(items[4]),
                                .outputs = KindList(items[5]),
                                .priceColumn = priceColumnOf(priceKind),
                                .purchaseKind = "10"};
    const CostingScope scope;
    forEachStockRow(table, [&](const StockRow& row) {
        CostQuestion question = ofAnyRow;
        question.item = code.text(row.number);
        question.count = magnitude(count.amount(row.number));
        question.store = filter.FilterStoreCode.trimmed();
        narrow(question, account.text(row.number), filter);
        price.set(row.number, shownAmount(itemCost(question).amount()).text());
    });
    filter.FilterStoreCode.clear();
}

struct NewYearPrice {
    bool allStores = false;
    bool keepsStore = false;  // the filter's store counts where the script names none
};

void priceForNewYear(ListCall& call, const NewYearPrice& rule) {
    const Items target = itemsOf(commaItems(call.p1)[0], u"-");
    FilterAnswer& filter = call.form.filter;
    const QString date = filter.FilterDateTo = QStringLiteral("2999/12/31");
    if (target.size() > 1 || !rule.keepsStore)
        filter.FilterStoreCode = target.size() > 1 ? call.value(target[1]) : QString();
    const int kind = chosenPriceKind();
    if (!costsItemByItem(kind)) return;
    const Column price = Column::byName(call.grid(), target[0]);
    forEachStockRow(call.grid(), [&](const StockRow& row) {
        const StockValue stock =
            GetStockFifoValue(row.item(), date, kind, rule.allStores ? QString() : filter.FilterStoreCode);
        if (rule.allStores)
            price.set(row.number, row.amount(u"FCount").isZero() ? QStringLiteral("0") : numberText(stock.unitCost));
        else
            price.set(row.number, roundedText(stock.value / stock.count));
    });
}

// Takes an issue from the open lots and answers its unit cost. A quantity that no lot covers has no price. The lots'
// rows show the rest.
std::optional<QString> takeFromLots(GridTable& table, OpenLots& lots, Amount count) {
    std::optional<QString> onlyPrice;
    bool isCovered = false;
    Amount open = count, cost;
    takeOldest(lots, count, [&](OpenLot& lot, Amount taken) {
        const StockRow row{table, lot.row};
        row.set(u"FFCount", lot.count);
        lot.count = row.amount(u"FFCount");
        if (taken == count && open == count) onlyPrice = row.text(u"Fi");
        open -= taken;
        isCovered = open.isZero();
        cost += taken * lot.price;
    });
    if (onlyPrice || (cost.isZero() && !isCovered)) return onlyPrice;
    return roundedText(cost / count);
}

void recostIssues(ListCall& call) {
    const Items items = commaItems(call.p1);
    const KindList in(items[0]), out(items[1]);
    QHash<QString, OpenLots> lots;
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        if (in.contains(row.kind()) && !row.amount(u"FFCount").isZero())
            lots[row.item()].push_back({row.number, row.amount(u"FFCount"), row.amount(u"Fi")});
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
    TZyQuery query = companyQuery();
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
    const Amount sold = amountOrZero(line.text(u"SellCnt"));
    return sold.isZero() ? amountOrZero(line.text(u"Sell")) : amountOrZero(line.text(u"Sell")) / sold;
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
        const Amount sold = amountOrZero(line.text(u"SellCnt")), cost = amountOrZero(line.text(u"Buy")),
                     sales = amountOrZero(line.text(u"Sell"));
        row.set(u"Tag", "1");
        row.set(u"T1", sold);
        row.set(u"FF1", averageSale(line));
        row.set(u"KK1", cost);
        row.set(u"K1", cost * sold);
        row.set(u"F1", sales);
        row.set(u"S1", sales - amountOrZero(roundedText(cost * sold)));
    }
}

// What the user enters is the cost that the cost ledger takes for an item until its first purchase.
void askMissingPrices(ListCall& call) {
    TZyQuery books = companyQuery();
    const QString statement =
        sql(u"Declare @sanadyearIN nvarchar(15),@factordateIN nvarchar(20) Set @sanadyearIN=%s Set @factordateIN=%s ",
            session().ActiveYear, reportDate(call.form.filter)) +
        (call.p1.trimmed().isEmpty() ? QStringLiteral("Select * From TmpNoBuy") : call.p1);
    books.RunSQL("Delete From TmpNoBuy");
    if (!call.p2.trimmed().isEmpty()) return void(books.RunSQL(statement));
    const TZyQuery goods = companyRecords(statement);
    if (goods.atEnd() || !hasRight(call, Right::Edit)) return;  // the report goes on without new prices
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
        figures[lines.text(u"FacCode")] = {amountOrZero(lines.text(u"Buyfifo")), averageSale(lines),
                                           amountOrZero(lines.text(u"Buy")), amountOrZero(lines.text(u"fifo2"))};
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        const auto ofRow = figures.value(row.amount(u"FacCode").text());
        for (size_t index = 0; const char16_t* field : {u"FifoB", u"AvgS", u"AvgB", u"fifo2"})
            row.set(field, ofRow[index++]);
    });
}

void costItemCard(ListCall& call) {
    const Items kinds = call.p1.contains(u',') ? commaItems(call.p1) : Items({call.p1, call.p2});
    ItemCard card(ItemCard::Average::OfStock);
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        const QString kind = row.text(u"AType");
        const auto isOf = [&](int list) { return !kind.isEmpty() && kinds[list].contains(kind); };
        card.book({.stock = row.amount(u"Pmmon"),
                   .count = magnitude(row.amount(u"FCount")),
                   .price = row.amount(u"Fi"),
                   .total = row.amount(u"Price"),
                   .comesBack = isOf(1),
                   .isBought = isOf(0),
                   .isSold = kind == u"9"});
        row.set(u"AvgS", card.sales / card.sold);
        row.set(u"AvgB", card.bought.isZero() ? Amount() : card.average);
        row.set(u"FifoB", card.unitCost);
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
        averages[sums.text(u"MaterialCode").trimmed()] =
            amountOrZero(sums.text(u"Total")) / amountOrZero(sums.text(u"Units"));
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        if (!averages.contains(row.item())) return;
        row.set(items[0], averages[row.item()]);
        if (roundedText(averages[row.item()]) != u"0") return;
        row.set(
            items[0],
            amountOrZero(companyRecords(sql(u"Select M2 From Material Where MaterialCode=%s", row.item())).text(u"M2"))
                .text());
    });
}

struct NewestRow {
    const char* order;
    bool namesItemColumn = true;  // false: MaterialCode; a list without that column gets all items in their order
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
            ? companyQuery().ExecSQL("Select MaterialCode From MaterialMojodi Order By MaterialCode", "MaterialCode")
            : QStringList();
    forEachStockRow(call.active(), [&](const StockRow& row) {
        const QString value = last.value(byPlace.value(row.number - 1, code.text(row.number)));
        if (CleanTextToReal(value) != 0) target.set(row.number, value);
    });
}

constexpr char firstForm[] =
    "item column, count column, average column, value column[, price kind, or [FiExecute][, Start: before the first date; "
    "or the column with the stock before it, where the count column has what moved since]]";
constexpr char countForm[] = "account column, item column, count column, column, in kinds, out kinds, price kind";
constexpr char secondForm[] =
    "item column, count column, average column, value column, price kind, in kinds, out kinds";

}  // namespace

extern const Commands listStockCostCommands = {
    {"MojodiFifo", In::List, firstForm,
     "Writes each item's stock and its cost, first in first out, at the filter's last date", with(valueStock, {})},
    {"MojodiFifo", In::List2, firstForm,
     "Writes each item's stock and its cost, first in first out, at the filter's last date; the filter's store "
     "stays chosen",
     with(valueStock, {.keepsStore = true})},
    {"MojodiFifoGh", In::List, secondForm,
     "Writes each item's second stock and its cost, first in first out, at the filter's last date",
     with(valueStock, {GetStockFifoValueGha})},
    {"MojodiFifoGh", In::List2, secondForm,
     "Writes each item's second stock and its cost, first in first out, at the filter's last date; the filter's "
     "store stays chosen",
     with(valueStock, {.secondStock = GetStockFifoValueGha, .keepsStore = true})},
    {"MojodiFifoGhAvg", In::List, secondForm, "The second stock at its moving average",
     with(valueStock, {GetStockFifoValueGha3})},
    {"MojodiFifoSha", In::List, countForm,
     "Writes the unit cost, first in first out, of each row's quantity at the filter's first date",
     with(priceCounts, false)},
    {"MojodiFifoShaSgMain", In::List, countForm,
     "Writes the unit cost, first in first out, of the quantity in each row on show at the filter's first date",
     with(priceCounts, true)},
    {"SetFiNewYear", In::List, "column[-value name of the store]",
     "Writes the unit cost of the stock at the year's end", with(priceForNewYear, {})},
    {"SetFiNewYear", In::List2, "column[-value name of the store]",
     "Writes the unit cost of the stock at the year's end, by default in the filter's store",
     with(priceForNewYear, {.keepsStore = true})},
    {"SetFiNewYearNoAnbar", In::List, "column",
     "Writes the unit cost of the stock of all stores at the year's end into the rows that have a quantity",
     with(priceForNewYear, {.allStores = true})},
    {"TajdidMohasebat", In::Lists, "in kinds, out kinds",
     "Costs the issues first in first out into FiT, and tags the rows that need no change", recostIssues},
    {"RefreshFi", In::Lists, "kinds", "Stores FiT as the price of the documents' rows", needs(Right::Edit, storeCosts)},
    {"SPMojodiAvgN93", In::List, "purchase kinds, return kinds, sale kinds, further kinds, name[, name column]",
     "Brings the cost ledger up to date and writes each item's profit", runCosts},
    {"ShowAvgCostNoBuy", In::List, "statement that lists the goods; anything: it is only run",
     "Asks for the purchase prices of goods that were sold without one, and stores them", askMissingPrices},
    {"AvgCostLine", In::PlainLists, ",,,, name", "Copies the cost ledger's figures into the movements",
     copyLedgerLines},
    {"AvgCostLineokold", In::List, "purchase kinds; return kinds",
     "Works out average and first-in costs down one item's card", costItemCard},
    {"FiAvg", In::List, "column, condition, 0 for the first stock", "Writes each item's average price",
     averagePurchase},
    {"LastFi", In::List, "table, condition, item column, column[-field]",
     "Writes a field of each item's newest row of the year", with(lastPurchase, {"FactorDate,FacCode"})},
    {"LastFi", In::List2, "table, condition, item column, column[-field]",
     "Writes a field of each item's row in the year's document with the highest number",
     with(lastPurchase, {"FactorNum"})},
    {"ZembrakLastFi", In::List, "table, condition, , column[-field]",
     "Writes a field of each item's row of the year that was entered last",
     with(lastPurchase, {.order = "FacCode", .namesItemColumn = false})},
};
