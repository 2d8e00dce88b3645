// Movements that a list holds, in the order of their items, become the net quantity of each run.
#include "catalog/PaperFields.h"
#include "forms/list/commands/stock/StockRow.h"

namespace {

// Folds stock movements into one net quantity for each run of rows that share their keys, and then
// leaves one row of each run or all of them. netRuns does this for a family of commands that
// differ in the Netting they pass; its helpers put a last price or batch dates into the run's
// first row. Runs are row numbers taken before anything changes, so rows are dropped after the
// last run has been worked out. Beside this, totalVisitors adds a total row to each visitor's run,
// and useUpBatches takes issues off the batches of their item.
enum class Keeps { First, Last, AllUntagged, All };

// The defaults stand for the plainest command: group by the item, net FCount, keep the first row.
// Last price, batch dates and second unit go into the run's first row, so a rule with Keeps::Last
// would lose them wherever a run has more than one row.
struct Netting {
    QStringList keys = {};  // beside the item
    Keeps keeps = Keeps::First;
    // The third item names the column of goods, the fourth that of quantities.
    bool namesItem = true, namesCount = false;
    // Null writes no price; otherwise the column that the price is both read from and written to.
    const char16_t* lastPrice = nullptr;
    bool secondUnit = false, batchDates = false, onShow = false;
};

void writeLastPrice(GridTable& table, RowRun run, const KindList& in, QStringView field) {
    Amount price;
    // Walks down the run, so the lowest arrival with a price wins, and a zero price doesn't wipe
    // out an earlier one: 50, 0, 60, 0 gives 60.
    for (StockRow row{table, run.first}; row.number <= run.last; ++row.number)
        if (in.contains(row.kind()) && !row.amount(field).isZero()) price = row.amount(field);
    StockRow{table, run.first}.set(field, price);
}

// The dates of the newest arrival and of the oldest one that is still in stock.
void writeBatchDates(GridTable& table, RowRun run, const KindList& in, Amount stock) {
    QString newest, oldest;
    // Goes up from the newest arrival and takes each off the net stock until nothing is left; the
    // arrival that gets there is the oldest still in stock. With a net stock of 5 and arrivals of
    // 4, 3 and 3 from the top, the last leaves 2 and the middle one -1, so the middle one gives
    // the date. If the arrivals don't cover the stock, BuyDate becomes empty.
    for (StockRow row{table, run.last}; row.number >= run.first; --row.number) {
        if (!in.contains(row.kind())) continue;
        stock -= row.amount(u"FCount");
        if (newest.isEmpty()) newest = row.text(expiryDay);
        if (stock <= Amount() && oldest.isEmpty()) oldest = row.text(expiryDay);
    }
    StockRow{table, run.first}.set(u"BuyDate", oldest);
    StockRow{table, run.first}.set(expiryDay, newest);
}

void netRuns(ListCall& call, const Netting& rule) {
    GridTable& table = rule.onShow ? call.grid() : call.memory();
    const Items items = commaItems(call.p1);
    const StockKinds kinds{kindsOrOption(items[0]), kindsOrOption(items[1])};
    // The number of items decides: two leave MaterialCode and FCount, three name the item column,
    // four name both columns, but only where the rule allows it. Any other number falls back to
    // the defaults.
    const bool hasCount = rule.namesCount && items.size() == 4,
               hasItem = hasCount || (rule.namesItem && items.size() == 3);
    std::vector<Column> keys{Column::byName(table, hasItem ? items[2] : "MaterialCode")};
    for (const QString& key : rule.keys) keys.push_back(Column::byName(table, key));
    const Column count = Column::byName(table, hasCount ? items[3] : "FCount"),
                 second = Column::byName(table, u"FCountK");
    const auto runs = rowRuns(keys, dataRowCount(table));
    for (const RowRun run : runs) {
        // The net quantity is worked out first and written last: count is often FCount itself, and
        // writeBatchDates still needs the first row's own FCount.
        const Amount net = netOfRun(table, run, count, kinds);
        if (rule.lastPrice) writeLastPrice(table, run, kinds.in, rule.lastPrice);
        if (rule.batchDates) writeBatchDates(table, run, kinds.in, net);
        if (rule.secondUnit) second.set(run.first, roundedText(netOfRun(table, run, second, kinds)));
        count.set(rule.keeps == Keeps::Last ? run.last : run.first, roundedText(net));
    }
    // Keeps::All falls through both branches, so its rows and their Tag stay as they were.
    if (rule.keeps == Keeps::AllUntagged)
        forEachStockRow(table, [](const StockRow& row) { row.set(u"Tag", "0"); });
    else if (rule.keeps != Keeps::All)
        keepOneOfEachRun(table, runs, rule.keeps == Keeps::Last);
}

void totalVisitors(ListCall& call) {
    GridTable& table = call.memory();
    NewRows added(table, call.grid());
    for (const RowRun run : rowRuns({Column::byField(table, u"VizitorCode")}, dataRowCount(table))) {
        // The total's values go in while the run's row numbers still hold; place() follows once,
        // after the last run.
        const StockRow total{table, added.before(run.last + 1)};
        const auto sumUp = [&](int kind, QStringView countField, QStringView sumField) {
            Amount count, sum;
            for (StockRow row{table, run.first}; row.number <= run.last; ++row.number) {
                if (row.kind() != kind) continue;
                // Counts rows, not pieces: three rows of kind 9 with totals of 100, 50 and 20 give
                // 3 and 170.
                count += Amount(1);
                sum += row.amount(invoiceMoney::total);
            }
            total.set(countField, count.text());
            total.set(sumField, sum.text());
        };
        sumUp(9, u"TeddFrosh", u"SumFactor");
        sumUp(10, u"MarjooTed", u"Marjoo");
        for (const char16_t* field : {u"VizitorCode", u"VizitorName"})
            total.set(field, StockRow{table, run.last}.text(field));
        total.set(u"Tag", "1");
    }
    added.place();
}

// In a list of several items each uses up its own.
void useUpBatches(ListCall& call) {
    QHash<QString, Amount> needs;
    // The first pass gathers all issues of an item as a positive need, wherever they stand in the
    // list. It empties the cells it has counted, so a second call doesn't take the same issues off
    // again.
    forEachStockRow(call.grid(), [&](const StockRow& row) {
        if (row.amount(u"FCountSign") >= Amount()) return;
        needs[row.item()] -= row.amount(u"FCountSign");
        row.set(u"FCountSign", QString());
    });
    forEachStockRow(call.grid(), [&](const StockRow& row) {
        const Amount held = row.amount(u"MMMM");
        Amount& need = needs[row.item()];
        if (need <= Amount() || held <= Amount()) return;
        // A need of 7 against batches of 5 and 4 empties the first and leaves 2 in the second. A
        // batch that is used up exactly gets the text of a zero amount, not an empty cell. Need
        // beyond the last batch is dropped.
        row.set(u"MMMM", need > held ? QString() : (held - need).text());
        need = std::max(need - held, Amount());
    });
}

// The text has to agree with the rule beside it: full goes with namesCount, brief with the default
// namesItem alone.
constexpr char full[] = "in kinds, out kinds[, item column[, count column]]",
               brief[] = "in kinds, out kinds[, item column]";

}  // namespace

extern const Commands listNetStockCommands = {
    {"SummingMojodi", In::PlainLists, full, "Keeps each item's first row, with the net quantity",
     with(netRuns, {.namesCount = true})},
    {"SummingMojodiLastName", In::List, full, "Keeps each item's last row, with the net quantity",
     with(netRuns, {.keeps = Keeps::Last, .namesCount = true})},
    {"SummingMojodiNoDel", In::List, full,
     "Writes the net quantity into each item's first row; all rows stay, with the Tag 0",
     with(netRuns, {.keeps = Keeps::AllUntagged, .namesCount = true})},
    {"SummingMojodiFi", In::List, full, "One row an item, with the last price in FiEx",
     with(netRuns, {.namesCount = true, .lastPrice = u"FiEx"})},
    {"SummingMojodiNoD", In::List, full, "The net quantity and last Fc13 into each item's first row; all rows stay",
     with(netRuns, {.keeps = Keeps::All, .namesCount = true, .lastPrice = u"Fc13"})},
    {"SummingMojodi2V", In::PlainLists, "in kinds, out kinds", "One row an item, in both units",
     with(netRuns, {.namesItem = false, .secondUnit = true})},
    {"SummingMojodiEnghezaa", In::List, brief, "One row an item, with the dates of its oldest and newest batch",
     with(netRuns, {.batchDates = true})},
    {"SummingMojodiTolid", In::List, "in kinds, out kinds", "One row for each item and store",
     with(netRuns, {.keys = {"AnbarGroupCode", "AnbarColCode"}, .namesItem = false})},
    {"SummingMojodiShakhs", In::PlainLists, brief, "One row for each item and account",
     with(netRuns, {.keys = {"SubjectCode"}})},
    {"SummingMojodiShakhsSgMain", In::List, brief, "One row on show for each item and account, with the net quantity",
     with(netRuns, {.keys = {"SubjectCode"}, .onShow = true})},
    {"SummingMojodiShakhsTafzil", In::List, brief, "One row for each item, account and detail account",
     with(netRuns, {.keys = {"SubjectCode", "SubjectFreeCode"}})},
    {"TotalSumKHas", In::List, "", "Adds a row of sales and returns below each visitor", totalVisitors},
    {"MojodiEnghezaa", In::PlainLists, "", "Takes each item's issues from its batches in MMMM, from the top",
     useUpBatches},
};
