// Stock at the filter's day and store, with the average of the newest arrivals: KK the price of a unit, HKH and TKH
// its share of costs and discount, FiTak all three together.
#include "catalog/DocumentKinds.h"
#include "forms/list/commands/stock/StockRow.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Reads the movements of each row's item, newest first, and writes its stock and average prices
// back into the row. newestFirst supplies the movements, Arrivals adds up those that count for the
// price, and its write fills the price columns. The commands differ in which kinds count, how many
// arrivals they take and whether the filter's day and store limit them. Several change the call's
// filter on the way: the day has to be settled before the limits are built from it, and the store
// is cleared at the end.
constexpr int newestArrivals = 10;

// Sums over the arrivals taken so far; taken counts calls of add, not pieces, and is what the
// callers hold against newestArrivals.
struct Arrivals {
    Amount count, value, costs, discount;
    int taken = 0;

    // Costs and discount belong to the whole invoice, so a movement takes the part that its amount
    // has in SumFactor. 4 units at 50 are 200; on an invoice of 1000 with Hazineh 100 and Takhfif
    // 50 they take 20 and 10. With withShares the query must have asked for these columns, which
    // newestFirst does for FactorFull alone.
    void add(const TZyQuery& move, bool withShares, QStringView countField = u"FCount") {
        const Amount units = amountOrZero(move.text(countField)), amount = units * amountOrZero(move.text(u"Fi"));
        ++taken;
        count += units;
        value += amount;
        if (!withShares) return;
        costs += amountOrZero(move.text(u"Hazineh")) * amount / amountOrZero(move.text(u"SumFactor"));
        discount += amountOrZero(move.text(u"Takhfif")) * amount / amountOrZero(move.text(u"SumFactor"));
    }
    // For 4 units with a value of 200, costs of 20 and a discount of 10: KK is 50, HKH 5, TKH 2.5
    // and FiTak 52.5.
    void write(const StockRow& row) const {
        row.set(u"TT", "0");
        row.set(u"FF", "0");
        row.set(u"KK", value / count);
        row.set(u"HKH", costs / count);
        row.set(u"TKH", discount / count);
        row.set(u"FiTak", (value - discount + costs) / count);
    }
};

TZyQuery newestFirst(const StockRow& row, const QString& andCondition = {}, const QString& source = "FactorFull",
                     const QString& countField = "FCount") {
    const QString shares = source == u"FactorFull" ? ",Hazineh,Takhfif,SumFactor" : "";
    // FacCode settles the order within a day. andCondition follows the item's condition directly,
    // so it is either empty or begins with " And ".
    return companyRecords(
        sql(u"Select AType,%i,Fi%c From %i Where MaterialCode=%s%c Order By FactorDate Desc,FacCode Desc", countField,
            shares, source, row.item(), andCondition));
}

QString andFilteredDayAndStore(const FilterAnswer& filter) {
    const QString date = filter.FilterDateTo.trimmed();
    // A blank day sets no limit of its own.
    return (date.isEmpty() ? QString() : sql(u" And FactorDate<=%s", date)) + andFilteredStore(filter);
}

void stockAndPrice(ListCall& call, const bool& byOptions) {
    const bool ofOptions = byOptions && call.state.RDataBreak;  // the memory table has fixed kinds
    // The places are those of p1 split at its stars: the text before the first star, which isn't
    // used, then kinds out, purchases, openings and kinds in.
    Items lists({"", ofOptions ? "[ExitType]" : "9-12", "11", ofOptions ? "" : "14", ofOptions ? "[InputType]" : "10"});
    if (call.state.RDataBreak && call.p1.contains(u'*')) lists = itemsOf(call.p1, u"*");
    const KindList minus = kindsOrOption(lists[1]), purchases(lists[2]), openings(lists[3]),
                   plus = kindsOrOption(lists[4]);
    const StockKinds pair =
        call.p2.trimmed().isEmpty() ? StockKinds() : StockKinds{KindList(call.p2), KindList(call.p3)};
    forEachStockRow(call.active(), [&](const StockRow& row) {
        Arrivals arrivals;
        Amount stock, ofPair;
        for (TZyQuery move = newestFirst(row, andFilteredDayAndStore(call.form.filter)); !move.atEnd(); move.next()) {
            const int kind = move.integer(u"AType");
            const bool purchase = purchases.contains(kind), opening = openings.contains(kind);
            const Amount count = amountOrZero(move.text(u"FCount"));
            // The tests add up as 0 or 1, so a kind that is in both the openings and the kinds in
            // would count twice. For the same reason purchases add nothing of their own under the
            // options, whose input kinds have to include them. With the fixed kinds, 20 pieces of
            // kind 11 and 5 of kind 9 leave 15.
            stock += count * Amount(plus.contains(kind) + opening + (purchase && !ofOptions) - minus.contains(kind));
            ofPair += pair.signedCount(kind, count);
            // Only the price stops at the ten newest; the loop runs on, because the stock needs
            // every movement.
            if ((purchase || opening) && arrivals.taken < newestArrivals) arrivals.add(move, purchase);
        }
        arrivals.write(row);
        // The stock by the kinds in p2 and p3 goes first; when it is zero, also because p2 is
        // blank, the general stock is written and FCount stays.
        row.set(u"Mojodi", ofPair.isZero() ? stock : ofPair);
        if (!ofPair.isZero()) row.set(u"FCount", ofPair);
    });
}

void priceOfStock(ListCall& call, const bool& coversStock) {
    forEachStockRow(call.grid(), [&](const StockRow& row) {
        Arrivals arrivals;
        const auto wantsMore = [&] {
            // Mojodi has to be in the row already. With a stock of 10 and arrivals of 6, 4 and 3
            // all three are taken, since 10 is not yet more than 10; a stock of 0 still gets the
            // price of one arrival.
            return coversStock ? arrivals.count <= row.amount(u"Mojodi") : arrivals.taken < newestArrivals;
        };
        for (TZyQuery move = newestFirst(row); !move.atEnd() && wantsMore(); move.next())
            if (const int kind = move.integer(u"AType");
                kind == purchaseKind || kind == openingKind || (kind == saleReturnKind && coversStock))
                arrivals.add(move, kind != openingKind);
        arrivals.write(row);
    });
}

void profitOfAllYears(ListCall& call) {
    // Sales stand on the side of the kinds in, so that sold comes out positive, with returns taken
    // off.
    const StockKinds selling{KindList(u"9"), KindList(u"10")}, buying{KindList(u"11"), KindList(u"12")};
    forEachStockRow(call.grid(), [&](const StockRow& row) {
        Arrivals sales, purchases;
        Amount sold, bought;
        for (TZyQuery move = newestFirst(row); !move.atEnd(); move.next()) {
            const int kind = move.integer(u"AType");
            sold += selling.signedCount(kind, amountOrZero(move.text(u"FCount")));
            bought += buying.signedCount(kind, amountOrZero(move.text(u"FCount")));
            if (kind == saleKind || kind == purchaseKind) (kind == saleKind ? sales : purchases).add(move, true);
        }
        const auto net = [](const Arrivals& rows) { return rows.value + rows.costs - rows.discount; };
        // The cost of the pieces sold at the average purchase cost: purchases of 1000 for 100
        // pieces and 30 sold make 300. With sales of 450 the profit is 150.
        const Amount cost = net(purchases) * sold / bought;
        row.set(u"T1", sold.text());
        row.set(u"K1", cost);
        row.set(u"F1", net(sales));
        row.set(u"S1", net(sales) - cost);
    });
}

// "-5" makes 5 the filter's store; without a dash the filter's own store stays. The store remains
// in the filter, so a caller has to clear it when done.
void takeStoreFromParameter(ListCall& call) {
    if (call.p1.contains(u'-')) call.form.filter.FilterStoreCode = itemsOf(call.p1, u"-")[1];
}

struct Receipts {
    // countField is both the quantity that makes up the stock and the weight of each price in the
    // average.
    const char *countField = "FCount", *source = "FactorRow";
    const char16_t* column = u"Mojodi";
    bool plain = false;  // no parameters, and no kinds 122 and 123
    bool toEndOfTime = false, secondUnit = false;
};

void stockOfReceipts(ListCall& call, const Receipts& rule) {
    if (!rule.plain) takeStoreFromParameter(call);
    // Has to come before the next line, which would fill a blank day with its own default. As
    // text, this date sorts behind every real one.
    if (rule.toEndOfTime) filterDateOr(call.form.filter.FilterDateTo, "9999/99/99");
    filterDateOr(call.form.filter.FilterDateTo);
    // The priced kinds are also the first of the kinds in: normally 41-14-40-122, but 41-40-122
    // when p2 is 0. That takes kind 14 out of both the stock and the average.
    const QString pricing = rule.plain || call.p2.trimmed() != u"0" ? "41-14" : "41", countField = rule.countField;
    const KindList priced(pricing);
    const StockKinds kinds{KindList(QString(pricing + (rule.plain ? "-40" : "-40-122"))),
                           KindList(rule.plain ? u"28-42" : u"28-42-123")};
    const QString limits = andFilteredDayAndStore(call.form.filter);
    forEachStockRow(call.grid(), [&](const StockRow& row) {
        Arrivals arrivals;
        Amount stock;
        for (TZyQuery move = newestFirst(row, limits, rule.source, countField); !move.atEnd(); move.next()) {
            stock += kinds.signedCount(move.integer(u"AType"), amountOrZero(move.text(countField)));
            if (priced.contains(move.integer(u"AType")) && arrivals.taken < newestArrivals)
                arrivals.add(move, false, countField);
        }
        arrivals.write(row);
        row.set(rule.column, stock);
        // The second unit needs a query of its own, as the loop above has added up countField
        // only; limits and kinds are the same, so both stocks cover the same movements.
        if (rule.secondUnit)
            row.set(u"FCountK",
                    stockOnHand(rule.source, sql(u"MaterialCode=%s", row.item()) + limits, kinds, {}, "FCountK").count);
    });
    // The store must not go on limiting what uses this filter next.
    call.form.filter.FilterStoreCode.clear();
}

void stockOfAdmissions(ListCall& call) {
    filterDateOr(call.form.filter.FilterDateTo);
    const StockKinds kinds{KindList(u"14-41-221"), KindList(u"21-42")};
    forEachStockRow(call.grid(), [&](const StockRow& row) {
        Amount stock;
        TZyQuery move = companyRecords(
            sql(u"Select AType,FCount From PazireshInfo Where PazireshkalaCode=%s", row.text(u"PazireshkalaCode")) +
            andFilteredDayAndStore(call.form.filter));
        for (; !move.atEnd(); move.next())
            stock += kinds.signedCount(move.integer(u"AType"), amountOrZero(move.text(u"FCount")));
        // These movements bring no prices, so an empty sum goes into the price columns.
        Arrivals().write(row);
        row.set(u"Mojodi", stock);
    });
    call.form.filter.FilterStoreCode.clear();
}

constexpr Unpack three{3, 3, true}, two{2, 2, true};
constexpr char kindsForm[] = "[*out*purchases*openings*in]; kinds counted; kinds taken off",
               storeForm[] = "[-store]; 0 without opening stock";

void stockInSecondUnit(ListCall& call, const bool& onShow) {
    takeStoreFromParameter(call);
    const QString date = filterDateOr(call.form.filter.FilterDateTo), upTo = sql(u" And (FactorDate<=%s)", date);
    QString& page = call.form.filter.PageSqlCommand;
    // The day is added to the page's condition once; a repeated call for the same day finds it at
    // the end and leaves it. An empty page becomes (1=1), so that the And has something to follow.
    if (!page.endsWith(upTo)) page = sql(u"(%c)", page.isEmpty() ? QStringLiteral("1=1") : page) + upTo;
    // Without a store the page's whole condition limits the stock; with one, only day and store
    // do.
    const QString limits = andFilteredStore(call.form.filter).isEmpty() ? sql(u" And (%c)", page)
                                                                        : andFilteredDayAndStore(call.form.filter);
    const StockKinds kinds{KindList(call.p2), KindList(call.p3), StockKinds::Both::Cancels};
    forEachStockRow(onShow ? call.grid() : call.memory(), [&](const StockRow& row) {
        row.set(u"FCountK", stockOnHand(onShow ? "FactorFull" : "FactorRow",
                                        sql(u"MaterialCode=%s", row.item()) + limits, kinds, {}, "FCountK")
                                .count);
    });
    call.form.filter.FilterStoreCode.clear();
}

}  // namespace

// A name may stand here several times, and the kind of list then picks the work: SoodFactor covers
// the stock in one, takes the ten newest purchases in another and works out profit in a third.
extern const Commands listRecentPriceCommands = {
    {"MojodiFCountK", In::List, "[-store]; in kinds; out kinds", "Writes the stock in the second unit into the grid",
     with(stockInSecondUnit, true), three},
    {"MojodiFCountKRData", In::List, "[-store]; in kinds; out kinds",
     "Writes the stock in the second unit into the memory table", with(stockInSecondUnit, false), three},
    {"SoodFactorDate", In::PlainLists, kindsForm,
     "Writes each item's stock and the average of its ten newest purchases", with(stockAndPrice, false), three},
    {"SoodFactorDateType", In::List, kindsForm,
     "Writes each item's stock by the kinds of the options, and the average of its ten newest purchases",
     with(stockAndPrice, true), three},
    {"SoodFactor", In::List, "", "Writes the average of the purchases that make up the stock",
     with(priceOfStock, true)},
    {"SoodFactor", In::List2, "", "Writes the average of the ten newest purchases", with(priceOfStock, false)},
    {"SoodFactor", In::TabbedList, "", "Writes each item's profit over all years", profitOfAllYears},
    {"MojodiResidHavale", In::List, storeForm,
     "Stock by receipts and issues, and the average of the ten newest receipts",
     with(stockOfReceipts, {.toEndOfTime = true}), two},
    {"MojodiResidHavale", In::List2, "", "Stock by receipts and issues, and the average of the ten newest receipts",
     with(stockOfReceipts, {.source = "FactorFull", .plain = true})},
    {"MojodiResidHavaleNew", In::List, storeForm,
     "Stock by receipts and issues up to the filter's day, else today, and the average of the ten newest receipts",
     with(stockOfReceipts, {}), two},
    {"MojodiResidHavaleFcountK", In::List, storeForm,
     "Stock by receipts and issues in the second unit, and the average of the ten newest receipts",
     with(stockOfReceipts, {.countField = "FCountK", .column = u"MojodiK"}), two},
    {"MojodiResidHavale2v", In::List, "",
     "Stock by receipts and issues in both units, and the average of the ten newest receipts",
     with(stockOfReceipts, {.source = "FactorFull", .plain = true, .secondUnit = true})},
    {"MojodiPaziresh", In::PlainLists, "", "Writes the stock of goods taken in for service", stockOfAdmissions},
};
