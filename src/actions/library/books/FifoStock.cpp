// The stock of every item, first in first out: what is left are the newest receipts. From the stored rows, from the
// cost ledger, or from movements that are on show.
#include "actions/Command.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/Sides.h"
#include "actions/engines/stock/CostLedger.h"
#include "actions/library/books/StockReport.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Rows without a key are not stored yet. What the stored ones don't explain of the stock is valued at the oldest
// receipts.
Amount unitCostOf(Movements& movements, Amount stock, const StockKinds& kinds, const KindList& receipts) {
    // The order of the three calls matters. The first values the stock from the movements, the
    // second settles negative batches in those same movements, and the third completes cost from
    // the receipts as they then stand. The unit cost may therefore be read only at the end.
    FifoCost cost = fifoCost(movements, {receipts, kinds.in, kinds.out, /*excludedRow*/ 0}, stock);
    settleNegativeBatches(movements, receipts);
    priceShortage(cost, movements, {.batches = receipts, .inputs = receipts});
    return cost.priced.unitCost();
}

TZyQuery readFiltered(const QString& table, FilterAnswer& filter) {
    // Rows without a date compare as empty text and so always fall before the report's date.
    QString condition = sql("IsNull(FactorDate,'')<=%s", reportDate(filter));
    // The parentheses keep an Or in the page's own condition from lifting the limits on date and
    // store.
    if (!filter.PageSqlCommand.trimmed().isEmpty()) condition += sql(" And (%c)", filter.PageSqlCommand);
    if (const QString store = filter.FilterStoreCode.trimmed(); !store.isEmpty())
        condition += sql(" And AnbarColCode=%s", store);
    // The item comes first because the caller works item by item. Within it rows run by time, and
    // on the same day the higher AType comes first through the minus sign: kind 11 before kind 2.
    // Number and key settle what is left, so the order is the same on each run.
    TZyQuery rows = companyRecords(
        sql("Select MaterialCode,MaterialName,FullName,AType,FCount,FacCode,FiKharid,FactorDate,FactorNum,MaterialUnit,"
            "FiTamam,Fi,Price From %c Where %c Order By MaterialCode,SanadYear,FactorDate,-AType,FactorNum,FacCode",
            table, condition));
    return rows;
}

Amount purchasePriceOf(const QString& item) {
    return amountOrZero(companyQuery().ExecSQLScaler(sql("Select M2 From Material Where MaterialCode=%u", item), "M2"));
}

// The one difference between the two commands that share valueFromRows. When false, the arrival
// kinds alone serve as receipts that carry a cost; when true, every input kind of the report does.
struct ReportRule {
    bool everyInputIsReceipt = false;
};

void valueFromRows(Call& call, const ReportRule& rule) {
    // The first parameter is taken apart in three rounds. For T-1-A*B:x*y the table is T, the flag
    // is 1, and the columns A and B of the grid take the fields x and y. A hyphen thus can't be
    // part of the table's name.
    const Items parts = itemsOf(call.p1, u"-"), pairs = itemsOf(parts[2], u":");
    const Items targets = itemsOf(pairs[0], u"*"), fields = itemsOf(pairs[1], u"*");
    const StockKinds kinds = reportKinds(call);
    const KindList receipts = rule.everyInputIsReceipt ? kinds.in : arrivalKinds;
    TZyQuery rows = readFiltered(parts[0], call.form.filter);
    const int key = rows.fieldIndex(u"FacCode"), costOfReturn = rows.fieldIndex(u"FiKharid");
    StockReport report(call.grid());
    // The flag chooses the price: 1 reads FiTamam, anything else Fi.
    forEachItem(rows, parts[1] == u"1" ? "FiTamam" : "Fi", [&](Movements& movements) {
        for (Movement& movement : movements) {
            // The stored key identifies the movement in the cost calculation; it is no row of the
            // grid.
            movement.row = int(rows.rows().number(movement.record, key));
            // A return from a customer re-enters the stock at the cost stored with it, not at the
            // row's price. If that cost is empty or zero, the price stays.
            if (movement.kind != saleReturnKind) continue;
            const Amount cost = amountOrZero(rows.rows().text(movement.record, costOfReturn));
            if (!cost.isZero()) movement.price = cost;
        }
        const QString item = rows.text(u"MaterialCode").trimmed();
        // The stock is counted first, because unitCostOf takes the movements by reference and may
        // change them.
        const Amount stock = stockCount(movements, kinds), cost = unitCostOf(movements, stock, kinds, receipts);
        // An item for which no cost could be found falls back to the price M2 of its own record.
        const int row = report.add(item, stock, cost.isZero() ? purchasePriceOf(item) : cost);
        // Extra columns are filled just when the report gave the item a row. Targets and fields
        // pair up by position, so the call must name as many fields as targets; an empty target
        // skips its field.
        for (qsizetype index = 0; row > 0 && index < targets.size(); ++index)
            if (!targets[index].isEmpty())
                call.grid().SetByName(targets[index], row, rows.text(fields[index]).trimmed());
    });
    report.finish();
}

// The two sources name their columns differently, so the caller says where to read: nameColumn
// belongs to the grid, count and unitCost to the query.
struct LedgerFields {
    QString nameColumn, count, unitCost;
};

void showLedgerLines(GridTable& grid, TZyQuery& lines, const LedgerFields& fields) {
    services().waiting->startRows(lines.recordCount());
    for (; !lines.atEnd(); lines.next()) {
        // The first line goes into the last row that the grid already has; a row is appended from
        // the second line on. The grid must therefore end with a free row.
        if (lines.recNo() > 1) grid.AppendRow();
        const int row = grid.rowCount() - 1;
        writeStock(grid, row, lines.text(u"MaterialCode"), amountOrZero(lines.text(fields.count)),
                   amountOrZero(lines.text(fields.unitCost)));
        grid.SetByName(fields.nameColumn, row, lines.text(u"MaterialName"));
        grid.SetByName(u"M1", row, lines.text(u"M1"));
        services().waiting->stepRows(lines.recNo());
    }
    grid.CalCulateFooter();
}

void valueFromLedger(Call& call) {
    const LedgerRun run(call.p1);
    const QString date = reportDate(call.form.filter);
    updateCostLedger(run);
    // For this report name the run ends once the ledger is up to date; the grid isn't touched.
    if (run.name == u"Sood") return;
    TZyQuery lines = lastLedgerLines(run.name, date);
    // Two rows leave the last one, row 1, free for the first line.
    call.grid().setRowCount(2);
    call.grid().ClearAll();
    showLedgerLines(call.grid(), lines, {run.nameColumn, "mojodi", "fifo2"});
}

void valueByProcedure(Call& call) {
    TZyQuery lines = companyQuery();
    // With no result the grid stays as it is, without a further empty row.
    if (lines.ExecSQL(
            sql("Exec SPMojodiFifo %s,%s,1,%s", session().ActiveYear, reportDate(call.form.filter), call.p1)) == 0)
        return;
    showLedgerLines(call.grid(), lines, {"MaterialName", "sell", "price"});
    // Leaves a free row at the end. The grid isn't cleared here, so a second call, for another
    // store, continues below the first.
    call.grid().AppendRow();
}

void settleRowsOnShow(Call& call) {
    GridTable& grid = call.grid();
    const StockKinds kinds = reportKinds(call);
    const Column kind = Column::byName(grid, u"AType"), count = Column::byName(grid, u"FCount"),
                 store = Column::byName(grid, u"AnbarColCode");
    QHash<QString, OpenLots> issuesOfStore;
    // The issues are collected by store before any receipt is settled. They go in by ascending
    // row, so the front of each queue is the earliest.
    for (const int row : grid.dataRows())
        if (kinds.out.contains(kind.text(row).toInt()) && count.text(row) != u"0")
            issuesOfStore[store.text(row)].push_back({row, count.amount(row)});
    for (const int row : grid.dataRows()) {
        if (!kinds.in.contains(kind.text(row).toInt()) || count.amount(row).isZero()) continue;
        OpenLots& issues = issuesOfStore[store.text(row)];
        while (!issues.empty() && issues.front().row <= row) issues.pop_front();
        // Both sides are written back at each match. A receipt of 10 in row 2 with issues of 4 in
        // row 3 and 8 in row 5 settles 4, then 6: rows 2 and 3 end at 0, row 5 at 2.
        takeOldest(issues, count.amount(row), [&](const OpenLot& issue, Amount settled) {
            count.set(issue.row, issue.count.text());
            count.set(row, (count.amount(row) - settled).text());
        });
    }
    // Runs last, since removing rows earlier would shift the row numbers held in the queues.
    keepRows(grid, [&](int row) { return count.text(row) != u"0"; });
}

constexpr auto form = "rows' table-1 for prices with costs-column*column:field*field; input kinds; exit kinds";

}  // namespace

extern const Commands fifoStockFunctions = {
    {"MojodiFifoNew", In::Library, form, "Lists the stock at the filter's last date, first in first out",
     with(valueFromRows, {}), threePacked},
    {"MojodiLifoNew", In::Library, form,
     "Lists the stock at the filter's last date, first in first out, where every input kind carries a cost",
     with(valueFromRows, {.everyInputIsReceipt = true}), threePacked},
    {"SPMojodiFifoN93", In::Library,
     "purchase kinds,return kinds,sale kinds,further kinds,report[,name column[-noesabt]]",
     "Brings the cost ledger up to date and lists each item's stock from it", valueFromLedger},
    {"SPMojodiFifo", In::Library, "store", "Lists the stock as the database's procedure of this name values it",
     valueByProcedure},
    {"FillMojodiFiFo", In::Library, "; input kinds; exit kinds",
     "Settles the receipts on show against later issues of their store; only what is left stays", settleRowsOnShow,
     threePacked},
};
