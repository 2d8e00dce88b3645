// The stock of every item at an average cost: that of the newest receipts which cover it, or the moving one. The
// filter of the list gives the condition and the last date.
#include "actions/Command.h"
#include "actions/engines/rows/Sides.h"
#include "actions/library/books/StockReport.h"
#include "catalog/OwnQueries.h"
#include "posting/costing/StockCost.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Later steps of the list read the condition too, so it keeps the date.
QString filterUpToDate(FilterAnswer& filter) {
    // A reference into the form's own filter: what is added here stays there after the function
    // has ended.
    QString& condition = filter.PageSqlCommand;
    // The brackets below need something to hold, and "()" is no condition.
    if (condition.trimmed().isEmpty()) condition = "1=1";
    const QString upToDate = sql("(FactorDate<=%s)", filter.FilterDateTo);
    // Running the function again must not add the same date again. "1=1" becomes "(1=1) And
    // (FactorDate<=...)", and the next run finds that ending and leaves it. The brackets around
    // the old condition keep an Or in it from escaping the date.
    if (!filter.FilterDateTo.isEmpty() && !condition.endsWith(") And " + upToDate))
        condition = sql("(%c) And %c", condition, upToDate);
    // In brackets again, as the callers append And or Or to it.
    return sql("(%c)", condition);
}

// The first parameter taken apart, and the queries made from it. "Rows-fitamam-3" reads the table
// Rows, sets withCosts and keeps to store 3; the second and third part may be missing.
struct Source {
    explicit Source(const Call& call) : filter(call.form.filter) {
        const Items parts = itemsOf(call.p1, u"-");
        table = parts[0];
        withCosts = parts.value(1) == u"fitamam";
        // A store written with a bracket is a name of the form and is filled in with its present
        // value; other text is the code itself.
        store = parts.value(2).contains(u'[') ? ResolveFormTokens(call.form, parts[2]) : parts.value(2);
    }
    QString ofStore() const {
        return filterUpToDate(filter) + (store.isEmpty() ? QString() : sql(" And AnbarColCode=%s", store));
    }
    QString ofStoreAndYear() const { return ofStore() + sql(" And SanadYear=%n", session().ActiveYear); }

    TZyQuery read(const QString& condition, const char* order = "FactorDate") const {
        // MaterialCode leads whatever the order asked for, so the rows of an item lie together for
        // forEachItem. FacCode comes last and settles the order of rows that are otherwise equal.
        TZyQuery rows = companyRecords(
            sql("Select MaterialCode,MMaterialName,FullName,CodeHesab,M1,FactorDate,AType,FCount,Price,FiTamam "
                "From %c Where %c Order By MaterialCode,%c,FacCode",
                table, condition, order));
        return rows;
    }

    // Though ofStore is const, it changes the form's filter through this reference.
    FilterAnswer& filter;
    QString table, store;
    bool withCosts = false;
};

// Reads the current record, so inside forEachItem it relies on the query standing on a row of the
// item at hand.
QString itemOf(const TZyQuery& rows) {
    return rows.text(u"MaterialCode").trimmed();
}

void describe(GridTable& grid, int row, const TZyQuery& rows, std::initializer_list<QStringView> fields) {
    for (const QStringView field : fields) grid.SetByName(field, row, rows.text(field).trimmed());
}

struct ReceiptRule {
    const char16_t* receipts = u"";
    const char16_t* otherwise = u"";  // kinds that count for an item without any of `receipts`
    // Read by valueAtNewestReceipts only; priceRowsOnShow adds no condition on the year in either
    // case.
    bool everyYear = false;
};

// The cost of one unit, taken from the newest receipts that cover the stock. The kinds that count
// as receipts come from the rule and not from the kinds by which the caller counted that stock.
Amount newestReceiptsCost(const Movements& movements, Amount stock, const ReceiptRule& rule, bool withCosts) {
    KindList receipts(rule.receipts);
    // Decided for each item by itself: if the usual receipts add up to nothing, the other list
    // takes their place as a whole. With 14-11-111 and 14-11-10-111, an item that came in by kind
    // 10 alone gets its cost from there.
    if (stockCount(movements, {receipts, {}}).isZero()) receipts = KindList(rule.otherwise);
    return newestInputs(movements, receipts, stock, {.byPrice = withCosts, .startsUnasked = true}).unitCost();
}

void valueAtNewestReceipts(Call& call, const ReceiptRule& rule) {
    const Source source(call);
    const StockKinds kinds = reportKinds(call);
    TZyQuery rows = source.read(rule.everyYear ? source.ofStore() : source.ofStoreAndYear());
    StockReport report(call.grid());
    forEachItem(rows, "FiTamam", [&](Movements& movements) {
        const Amount stock = stockCount(movements, kinds);
        // Row 0 means that the report has no row for this item, so there is nothing to describe.
        if (const int row =
                report.add(itemOf(rows), stock, newestReceiptsCost(movements, stock, rule, source.withCosts)))
            describe(call.grid(), row, rows, {u"MMaterialName", u"M1", u"FullName", u"CodeHesab"});
    });
    report.finish();
}

void priceRowsOnShow(Call& call, const ReceiptRule& rule) {
    const Source source(call);
    const StockKinds kinds = reportKinds(call);
    TZyQuery rows = source.read(sql("%c %c AnbarColCode Not In ('','0')", filterUpToDate(source.filter),
                                    source.store.isEmpty() ? "Or" : "And"));
    // All costs are gathered before the grid is touched, because several rows on show may have the
    // same item.
    QHash<QString, Amount> costs;
    forEachItem(rows, "FiTamam", [&](Movements& movements) {
        costs[itemOf(rows)] = newestReceiptsCost(movements, stockCount(movements, kinds), rule, source.withCosts);
    });
    GridTable& grid = call.grid();
    const Column item = Column::byName(grid, u"MaterialCode"), count = Column::byName(grid, u"FCount"),
                 cost = Column::byName(grid, u"Fi"), value = Column::byName(grid, u"Price");
    for (const int row : grid.dataRows()) {
        const auto found = costs.constFind(item.text(row));
        // A row whose item was not among the records read keeps the cost and value it shows.
        if (found == costs.constEnd()) continue;
        cost.set(row, roundedText(*found));
        // Reads the cost back from the cell, where it is already rounded, so the count times the
        // cost on show gives the value on show.
        value.set(row, roundedText(count.amount(row) * cost.amount(row)));
    }
    grid.setCurrentRow(1);
    // The footer comes after the loop, when the new values are all in their cells.
    grid.CalCulateFooter();
}

struct MovingRule {
    const char16_t* receipts = u"";
    const char* order = "";
    bool ofFirstStock = false;  // the cost that is shown is the one that its documents are posted with
};

// Runs through the movements of each item in the rule's order to get count, value and average.
// Which cost is then shown depends on ofFirstStock: the one from itemCost on the last day, or the
// moving average itself.
void valueAtMovingAverage(Call& call, const MovingRule& rule) {
    const Source source(call);
    const StockKinds kinds = reportKinds(call);
    TZyQuery rows = source.read(source.ofStoreAndYear(), rule.order);
    // Dates are compared as text, and this one sorts behind every date of a year with four digits.
    const QString lastDate = source.filter.FilterDateTo.isEmpty() ? "9999/99/99" : source.filter.FilterDateTo;
    const int date = rows.fieldIndex(u"FactorDate");
    // The item is that of the current record when the call is made, so this works only while
    // forEachItem stands on that item.
    const auto postedCost = [&](const QString& day) {
        return itemCost({.rule = averageCosting,
                         .item = itemOf(rows),
                         .date = day,
                         .inputs = kinds.in,
                         .outputs = kinds.out})
            .amount();
    };
    AverageRule average{.arrivals = KindList(rule.receipts),
                        .others = {kinds.in, kinds.out, StockKinds::Both::Leaves},
                        .nearlyNothing = Amount(0.0001),
                        .emptied = AverageRule::Emptied::Forgets,
                        .corrects = AverageRule::Corrects::WithoutAverage};
    if (!rule.ofFirstStock) {
        average.corrects = AverageRule::Corrects::Never;
        // The date is read by the record number of the issue, since the query's current record
        // need not be the row of that movement. This also leaves the query where it stands.
        average.initial = [&](const Movement& issue) { return postedCost(rows.rows().text(issue.record, date)); };
    }
    StockReport report(call.grid());
    forEachItem(rows, "FiTamam", [&](Movements& movements) {
        // Lives for one item and spans both movingAverage and postedCost, so it has to be made
        // before them.
        const CostingScope readsOnce;
        const AverageCost cost = movingAverage(movements, average);
        const int row =
            report.add(itemOf(rows), cost.stock.count, rule.ofFirstStock ? postedCost(lastDate) : cost.average);
        if (row == 0) return;
        // Marks a row whose stock has no value, whatever its count is.
        if (cost.stock.value.isZero()) call.grid().SetByName(u"Tag", row, "1");
        describe(call.grid(), row, rows, {u"M1", u"CodeHesab"});
        // M1 and CodeHesab were read before this move; the names come from the item's last
        // movement. Movement records count from 0 and setRecNo from 1, so record 4 is row 5.
        if (rule.ofFirstStock) rows.setRecNo(movements.back().record + 1);
        describe(call.grid(), row, rows, {u"MMaterialName", u"FullName"});
    });
    report.finish();
}

constexpr auto averageForm = "rows' table[-fitamam[-store]]; input kinds; exit kinds";

}  // namespace

// clang-format off
extern const Commands averageStockFunctions = {
    {"MojodiMianginNew", In::Library, averageForm, "Lists the year's stock at the average of the newest receipts that cover it",
     with(valueAtNewestReceipts, {.receipts = u"14-11-111-22", .otherwise = u"14-11-111-22-159-10"}), threePacked},
    {"MojodiMianginNewGha", In::Library, averageForm,
     "Lists the year's second stock at the average of the newest receipts that cover it",
     with(valueAtNewestReceipts, {.receipts = u"114-159-559", .otherwise = u"114-159-559"}), threePacked},
    {"MojodiMianginNewNY", In::Library, averageForm,
     "Lists the stock of all years at the average of the newest receipts that cover it",
     with(valueAtNewestReceipts, {.receipts = u"14-11-111", .otherwise = u"14-11-10-111", .everyYear = true}),
     threePacked},
    {"MojodiMianginNewNYFi", In::Library, averageForm,
     "Writes the average of the newest receipts that cover the stock, and the value at it, into the rows on show",
     with(priceRowsOnShow, {.receipts = u"14-11-111-159", .otherwise = u"14-11-10-111"}), threePacked},
    {"MojodiMianginNewDurvan", In::Library, averageForm, "Lists the year's stock at its moving average",
     with(valueAtMovingAverage, {.receipts = u"14-11-111-113-159-122", .order = "SanadYear,FactorDate,ATypeText,FactorId",
                                 .ofFirstStock = true}), threePacked},
    {"MojodiMianginNewDurvanGha", In::Library, averageForm, "Lists the year's second stock at its moving average",
     with(valueAtMovingAverage, {.receipts = u"114-159", .order = "SanadYear,FactorDate,FactorId"}), threePacked},
};
// clang-format on
