// Profit of each item: T1 sold, FF1 and KK1 the price and cost of a unit, F1 sales, K1 their cost, S1 the difference.
#include "actions/engines/stock/CostLedger.h"
#include "catalog/DocumentKinds.h"
#include "forms/list/commands/stock/StockRow.h"
#include "forms/list/engines/Figures.h"
#include "toolkit/values/AmountRules.h"

namespace {

enum class Period { ActiveYear, FromDate, CountFromDate };  // the last: earlier sales still make the average price
enum class Shares { All, NotOfSales, None };                // rows that get a share of the invoice's costs and discount

// One calculation serves several commands, and each names just the fields in which it differs.
// Kinds are joined by hyphens; a name in brackets stands for kinds that are set in the options.
struct ProfitRule {
    const char16_t *sales, *returns = u"10", *purchases = u"11", *openings = u"14";
    Period period = Period::ActiveYear;
    Shares shares = Shares::All;
    bool tenOldest = true;  // the ten oldest rows give the cost
    bool onlyOpeningDocument = false, purchasesOfAllStores = false, ofProduction = false, ofFilteredCustomer = false;
};

// Totals of one item. sold and sales give the average price, bought and cost the average cost, and
// inPeriod is the quantity the profit is written for. It is smaller than sold when earlier sales
// count towards the price.
struct ItemSums {
    Amount sold, sales, inPeriod, bought, cost;
    int sources = 0;
};

// Sorts each movement to the sales side or the cost side of its item's totals. It holds nothing
// that changes, so one walk serves all items.
class ProfitWalk {
public:
    ProfitWalk(const ProfitRule& rule, const FilterAnswer& filter) : m_rule(rule), m_filter(filter) {}

    void add(const TZyQuery& move, ItemSums& sums) const {
        const int kind = move.integer(u"AType");
        const Amount count = amountOrZero(move.text(u"FCount")), price = amountOrZero(move.text(u"Price"));
        const Amount net = m_rule.shares == Shares::None ? price : netPriceOf(move);
        // A kind in both lists counts as a sale. Returns take off quantity and amount: 10 sold for
        // 1000 and 2 returned for 200 leave 8 for 800.
        if (const bool sale = m_sales.contains(kind); sale || m_returns.contains(kind)) {
            // Dates are compared as texts, which needs one form with the year first and fixed
            // widths. With an empty start date no row is early.
            const bool early = m_rule.period != Period::ActiveYear && move.text(u"FactorDate") < m_from;
            if (early && m_rule.period == Period::FromDate) return;
            if (!m_customer.isEmpty() && move.text(u"SubjectCode").trimmed() != m_customer) return;
            sums.sold += sale ? count : -count;
            // With NotOfSales a sale counts with its plain price while a return still counts with
            // its share of costs and discount.
            sums.sales += !sale ? -net : m_rule.shares == Shares::All ? net : price;
            // An early sale that got this far has already entered the average price, but must not
            // add to the period's quantity.
            if (!early) sums.inPeriod += sale ? count : -count;
            return;
        }
        const bool opening = m_openings.contains(kind) && (!m_rule.onlyOpeningDocument || move.integer(u"SType") == 23);
        if (m_rule.ofProduction ? !opening || !m_purchases.contains(kind) : !opening && !m_purchases.contains(kind))
            return;
        const bool limited = m_rule.tenOldest && !(opening && m_rule.period == Period::CountFromDate);
        // Counts for each item separately and relies on the query's order by date: the eleventh
        // row and later ones are passed over. Rows that aren't limited don't use up a place,
        // because the count is raised just for limited ones.
        if (limited && ++sums.sources > 10) return;
        sums.bought += count;
        // Opening stock enters at its plain price, without a share of costs or discount.
        sums.cost += opening ? price : net;
    }

private:
    static KindList kinds(const char16_t* text) { return kindsOrOption(QString::fromUtf16(text)); }

    // The two references come first because the members below are initialised from them. Rule and
    // filter have to outlive the walk.
    const ProfitRule& m_rule;
    const FilterAnswer& m_filter;
    const KindList m_sales = kinds(m_rule.sales), m_returns = kinds(m_rule.returns);
    const KindList m_purchases = kinds(m_rule.purchases), m_openings = kinds(m_rule.openings);
    const QString m_customer = m_rule.ofFilteredCustomer ? m_filter.SubjectLimit.trimmed() : QString();
    const QString m_from = m_filter.FilterDateFrom.trimmed();
};

// Turns a value into its rounded text and reads that back, so that S1 equals the difference of the
// rounded figures. If rounding went to whole numbers, 10.6 less 5.4 would give 11 - 5 = 6 and not
// 5. A text that can't be read back leaves the value as it was.
Amount asWritten(Amount value) {
    return Amount::parseGrouped(roundedText(value)).value_or(value);
}

void writeProfit(const StockRow& row, Amount sold, Amount unitPrice, Amount unitCost, Amount sales, Amount cost) {
    row.set(u"Tag", "1");
    row.set(u"T1", sold);
    row.set(u"FF1", unitPrice);
    row.set(u"KK1", unitCost);
    row.set(u"F1", sales);
    row.set(u"K1", cost);
    row.set(u"S1", asWritten(sales) - asWritten(cost));
}

// Reads the movements once, adds them up by item and then fills the stock rows, so the number of
// queries doesn't grow with the list.
void profitAtAverage(ListCall& call, const ProfitRule& rule) {
    FilterAnswer& filter = call.form.filter;
    const QString ofStore = andFilteredStore(filter);
    QString condition = sql(u"FactorDate<=%s", reportDate(filter)) + ofStore;
    if (rule.period == Period::ActiveYear) condition += sql(u" And SanadYear=%n", session().ActiveYear);
    // The brackets keep the date, year and store conditions together; without them Or would bind
    // to the last one alone.
    if (rule.purchasesOfAllStores && !ofStore.isEmpty()) condition = sql(u"(%c) Or AType=%n", condition, purchaseKind);
    // Sorting is asked for just when the ten oldest rows count, since plain sums don't depend on
    // the order.
    TZyQuery moves = companyRecords(
        sql(u"Select MaterialCode,Price,FCount,SumFactor,Hazineh,Takhfif,AType,SType,FactorDate,SubjectCode "
            u"From FactorInfo Where %c%c",
            condition, rule.tenOldest ? " Order By FactorDate,FacCode" : ""));
    const ProfitWalk walk(rule, filter);
    QHash<QString, ItemSums> items;
    for (; !moves.atEnd(); moves.next()) walk.add(moves, items[moves.text(0).trimmed()]);

    const auto cut = [&](Amount value) { return rule.ofProduction ? value.truncated() : value; };
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        // Takes the totals out of the hash, so a second row of the same item finds none and the
        // profit isn't written twice.
        const ItemSums sums = items.take(row.item());
        if (sums.inPeriod.isZero()) return;
        // With 10 sold for 1000, 4 of them in the period, and 20 bought for 1200, the row gets
        // price 100, cost 60, sales 400, their cost 240 and profit 160. The totals multiply before
        // they divide, so they don't inherit the rounding or cutting of the unit figures.
        writeProfit(row, sums.inPeriod, cut(sums.sales / sums.sold), cut(sums.cost / sums.bought),
                    cut(sums.sales * sums.inPeriod / sums.sold), cut(sums.cost * sums.inPeriod / sums.bought));
        if ((sums.cost / sums.bought).isZero()) row.set(u"S1", "0");  // a cost that isn't known makes no profit
    });
    // Comes after the query, whose condition was built from this filter.
    filter.FilterDateTo.clear();
}

void profitByProcedure(ListCall& call) {
    const auto rows = firstRowOfItems(call.memory());
    TZyQuery items = companyRecords(
        sql(u"exec SPSoodFactorAvM %s,%s,1,%s", session().ActiveYear, reportDate(call.form.filter), call.p1));
    for (; !items.atEnd(); items.next())
        if (const int row = rows.value(items.text(u"MaterialCode").trimmed()))
            writeProfit({call.memory(), row}, amountOrZero(items.text(u"T1")), amountOrZero(items.text(u"FF1")),
                        amountOrZero(items.text(u"KK1")), amountOrZero(items.text(u"F1")),
                        amountOrZero(items.text(u"K1")));
}

// Joins neighbouring rows alone, so the table has to be sorted by item; a scattered item would be
// worked out in pieces.
std::vector<RowRun> itemRuns(GridTable& table) {
    return rowRuns({Column::byField(table, u"MaterialCode")}, dataRowCount(table));
}

void profitAtListPrices(ListCall& call, const QString& saleKinds) {
    GridTable& table = call.memory();
    // Returns of kind 10 stand on the opposite side, so the quantity comes out net of them.
    const StockKinds kinds{KindList(saleKinds), KindList(u"10")};
    for (const RowRun run : itemRuns(table)) {
        const Amount sold = netOfRun(table, run, Column::byField(table, u"FCount"), kinds);
        if (sold.isZero()) continue;
        const StockRow row{table, run.first};
        // Set ahead of the look-up, so that a sold item missing from Material is marked too,
        // though it gets no figures.
        row.set(u"Tag", "1");
        const TZyQuery item = companyRecords(sql(u"Select M2,M3 From Material Where MaterialCode=%s", row.item()));
        if (item.atEnd()) continue;
        // M2 is the stored cost and M3 the stored price of a unit. With 60 and 100, 4 units sold
        // give sales of 400, cost of 240 and a profit of 160.
        const Amount cost = amountOrZero(item.text(u"M2")), price = amountOrZero(item.text(u"M3"));
        writeProfit(row, sold, price, cost, price * sold, cost * sold);
        // The stored prices replace what writeProfit put into these two columns, so they have to
        // be written after it.
        row.set(u"KK1", cost.text());
        row.set(u"FF1", price.text());
    }
}

void profitOfLoadedRows(ListCall& call) {
    GridTable& table = call.memory();
    // The hyphen separates kinds and is no range: 11-14 means 11 and 14. Kind 12 is taken off both
    // quantity and amount, so 10 bought for 600 and 2 given back for 120 make a unit cost of 480 /
    // 8 = 60.
    const StockKinds selling{KindList(u"9"), KindList(u"10")}, buying{KindList(u"11-14"), KindList(u"12")};
    const Column count = Column::byField(table, u"FCount"), price = Column::byField(table, u"Price");
    for (const RowRun run : itemRuns(table)) {
        const Amount sold = netOfRun(table, run, count, selling), sales = netOfRun(table, run, price, selling);
        const Amount unitCost = netOfRun(table, run, price, buying) / netOfRun(table, run, count, buying);
        if (!sold.isZero()) writeProfit({table, run.first}, sold, sales / sold, unitCost, sales, unitCost * sold);
    }
}

struct Trade {
    int kind;
    bool inPeriod;
    Amount count, price, net;
};
using Trades = std::vector<Trade>;  // of one item, the newest first

// Built at the first call and kept, so the reference stays valid and the list isn't read again for
// each trade.
const KindList& tradeSales() {
    static const KindList kinds(u"9-59-69-669-45");
    return kinds;
}

// Values the stock as if the oldest goods had left first, so what remains comes from the newest
// receipts. A stock of 12, with 10 received last for 1000 and 10 before that for 800, is worth
// 1000 + 800 * 2 / 10 = 1160, or about 96.67 a unit.
Amount costOfStockOnHand(const Trades& trades) {
    const StockKinds kinds{KindList(u"10-11-14"), tradeSales()};
    Amount stock, value;
    for (const Trade& trade : trades) stock += kinds.signedCount(trade.kind, trade.count);
    Amount open = stock;
    for (const Trade& trade : trades) {
        // Once the stock is covered, open is zero or below and the older receipts are passed over.
        if (open <= Amount() || !kinds.in.contains(trade.kind)) continue;
        value += trade.net * std::min(open, trade.count) / trade.count;
        open -= trade.count;
    }
    return value / stock;
}

// Averages all purchases that stand behind the newest sale in the list, at their plain price and
// not net as in costOfStockOnHand. With 5 bought after that sale, and before it 10 for 1000 and 10
// for 800, the cost is 1800 / 20 = 90.
Amount costBeforeLastSale(const Trades& trades) {
    const KindList purchases(u"14-11-122");
    Amount count, value;
    bool sold = false;
    for (const Trade& trade : trades) {
        // Stays true once a sale was met. This depends on the newest-first order; in any other the
        // wrong purchases would count.
        sold = sold || tradeSales().contains(trade.kind);
        if (!sold || !purchases.contains(trade.kind)) continue;
        count += trade.count;
        value += trade.price;
    }
    return value / count;
}

void profitAtRecentCost(ListCall& call, const bool& beforeLastSale) {
    FilterAnswer& filter = call.form.filter;
    const QString ofStore = andFilteredStore(filter);
    QString condition = sql(u"FactorDate<=%s", reportDate(filter)) + ofStore;
    if (!ofStore.isEmpty()) condition = sql(u"(%c) Or AType=%n", condition, purchaseKind);
    // Both cost functions need the newest row first. For the cost before the last sale AType
    // decides within a day: where it sorts as a number, a sale of kind 9 precedes purchases of
    // kinds 11 and 14, which then count as bought before it.
    TZyQuery move =
        companyRecords(sql(u"Select MaterialCode,Price,FCount,SumFactor,Hazineh,Takhfif,AType,FactorDate "
                           u"From FactorInfo Where %c Order By FactorDate Desc,%cFacCode Desc",
                           condition, beforeLastSale ? "AType," : ""));
    QHash<QString, Trades> items;
    // Appending keeps the query's order within each item.
    for (; !move.atEnd(); move.next())
        items[move.text(0).trimmed()].push_back(
            {move.integer(u"AType"), move.text(u"FactorDate") >= filter.FilterDateFrom.trimmed(),
             amountOrZero(move.text(u"FCount")), amountOrZero(move.text(u"Price")), netPriceOf(move)});
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        const Trades trades = items.take(row.item());
        Amount sold, sales;
        for (const Trade& trade : trades) {
            // The period limits just the sales; the cost below is worked out from all trades of
            // the item.
            if (!trade.inPeriod || !tradeSales().contains(trade.kind)) continue;
            sold += trade.count;
            sales += trade.net;
        }
        if (sold.isZero()) return;
        const Amount cost = beforeLastSale ? costBeforeLastSale(trades) : costOfStockOnHand(trades);
        writeProfit(row, sold, sales / sold, cost, sales, cost * sold);
        // A cost of zero means that none was found, and the full sales amount would otherwise
        // appear as profit.
        if (cost.isZero()) row.set(u"S1", "0");
    });
    filter.FilterDateTo.clear();
}

void addFreightBesideItems(ListCall& call) {
    static constexpr Phrase name{u"کرایهٔ ثبت‌شده، منهای سهم کالاها",
                                 u"Freight booked, less that of the items", u"النقل المسجل، ناقص حصة الأصناف"};
    const TZyQuery sum = companyRecords(
        sql(u"Select Sum(Cost) From FreightBesideItems Where %c", conditionOrAll(call.state.SqlCommandFilter)));
    const Amount cost = amountOrZero(sum.text(0));
    // Compares without the sign, so a negative sum still adds its row, while one that is merely a
    // rounding remainder, such as 0.004, adds none.
    if (magnitude(cost) < Amount(0.005)) return;
    const auto [title, bought, profit] = fieldsOf<3>(call.memory(), commaItems(call.p1));
    const int row = appendMemoryRow(call);
    title.set(row, name.text());
    bought.set(row, cost.text());
    // The item rows don't contain this freight, so it lowers the profit: 300 is entered as -300.
    profit.set(row, (-cost).text());
}

}  // namespace

// A name can stand here several times, told apart by the kind of list, and the calculation may
// differ: SoodFactorAv reads the database in the first two kinds but the loaded rows in a
// TabbedList.
extern const Commands listItemProfitCommands = {
    {"FreightBesideItems", In::List, "name column, cost column[, profit column]",
     "Adds a row with the freight and other costs of goods that are booked in the filter's period, less what purchases "
     "name of them",
     addFreightBesideItems},
    {"SoodFactorAvAzTaNew", In::List, "", "The period's profit at the unit cost of the stock on hand",
     with(profitAtRecentCost, false)},
    {"SoodFactorAvAzTaNewKardex", In::List, "",
     "The period's profit at the average of the purchases before the last sale", with(profitAtRecentCost, true)},
    {"SoodFactorAv", In::List, "", "Each item's profit in the year, over the average of its ten oldest purchases",
     with(profitAtAverage, {.sales = u"9-59-45", .purchases = u"11-111", .onlyOpeningDocument = true})},
    {"SoodFactorAv", In::List2, "", "Each item's profit in the year, over the average of its ten oldest purchases",
     with(profitAtAverage, {.sales = u"9-59-45"})},
    {"SoodFactorAv", In::TabbedList, "", "Each item's profit at average prices, from the loaded movements",
     profitOfLoadedRows},
    {"SoodFactorAvNoYear", In::List, "", "Profit of the period's quantities at the averages of all years",
     with(profitAtAverage, {.sales = u"9-59-69-669-45",
                            .returns = u"10-510",
                            .purchases = u"11-111",
                            .period = Period::CountFromDate,
                            .shares = Shares::NotOfSales,
                            .onlyOpeningDocument = true})},
    {"SoodFactorAvTolid", In::List, "", "The year's profit by the kinds of the options, in whole numbers",
     with(profitAtAverage, {.sales = u"[ExitType]",
                            .returns = u"",
                            .purchases = u"[InputType]",
                            .openings = u"[LastFiii]",
                            .ofProduction = true})},
    {"SoodFactorAvAzTa", In::List2, "", "The period's profit over the average of the ten oldest purchases",
     with(profitAtAverage, {.sales = u"9-59-45", .period = Period::FromDate})},
    {"SoodFactorAvAzTa", In::List, "", "The period's profit over the average of all purchases",
     with(profitAtAverage, {.sales = u"9-59-69-669-45-459-191",
                            .purchases = u"11-122-159",
                            .period = Period::FromDate,
                            .tenOldest = false,
                            .purchasesOfAllStores = true,
                            .ofFilteredCustomer = true})},
    {"SoodFactorAvAzTaDaghigh", In::List, "", "The period's profit from the rows' plain amounts",
     with(profitAtAverage, {.sales = u"9-59-69-669-45-459",
                            .purchases = u"11-159",
                            .period = Period::FromDate,
                            .shares = Shares::None,
                            .purchasesOfAllStores = true})},
    {"SoodFactorAvM2", In::List, "store", "Each item's profit as the procedure SPSoodFactorAvM gives it",
     profitByProcedure},
    {"SoodFactorF3", In::PlainLists, "", "Profit of the loaded sales at the items' stored prices",
     with(profitAtListPrices, "9-59")},
    {"SoodFactorF3", In::TabbedList, "", "Profit of the loaded sales at the items' stored prices",
     with(profitAtListPrices, "9")},
};
