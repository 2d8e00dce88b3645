// Rows of goods take their stock, their last price or a field of the item.
#include "actions/Command.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/rows/Sides.h"
#include "actions/engines/stock/StockWalk.h"
#include "catalog/tokens/DateParts.h"
#include "forms/entry/EntryCall.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

// Fills rows of goods with figures looked up by item code. forGoods walks the data rows and passes
// those with a code to a visitor, which fetches stock, movements or a field of the item and writes
// it into the row. Kinds of documents are given as lists of arrivals and issues, and the net
// quantity is worked out from them. One command leaves the grid alone and works on the table of
// rows put aside, which it reduces to one row for each item.
template <class Visit>
void forGoods(const Call& call, const Column& code, Visit visit) {
    for (const int row : call.grid().dataRows())
        if (!code.text(row).isEmpty()) visit(row, code.text(row));
}

void stockAndPrice(Call& call) {
    GridTable& grid = call.grid();
    const Items items = commaItems(call.p1), fields = itemsOf(items[0], u"-");
    // The second and third items are the kinds that add to the stock and those that take from it;
    // the fourth, which may be missing, names the value with the store.
    const StockKinds kinds{kindsOrOption(items[1]), kindsOrOption(items[2])};
    const QString store = items.value(3).trimmed();
    // The condition is the same for all rows, so it is put together once: the active year, and the
    // store if one was given.
    QString lines = sql("SanadYear=%n", session().ActiveYear);
    if (!store.isEmpty()) lines += sql(" And AnbarColCode=%s", call.value(store).trimmed());
    const Column item = Column::byField(grid, fields[0]), count = Column::byField(grid, fields[1]),
                 price = Column::byField(grid, u"Fi"), listed = Column::byField(grid, u"M2");
    for (const int row : grid.dataRows())  // an item that was taken out of its row
        if (item.text(row).isEmpty() && !count.text(row).isEmpty()) count.set(row, u"0"_qs);
    forGoods(call, item, [&](int row, const QString& code) {
        const StockOnHand stock = stockOnHand("FactorFull", sql("MaterialCode=%s And %c", code, lines), kinds);
        // An item without a last price takes the amount that M2 already holds. Fi and M2 therefore
        // end up equal in either case.
        const QString last = roundedText(stock.lastPrice.value_or(listed.amount(row)));
        count.set(row, roundedText(stock.count));
        price.set(row, last);
        listed.set(row, last);
    });
}

// Loads the items' stock as one set of records and looks the rows up in it. Codes that are not
// found leave the cell as it was.
void stockOfView(Call& call) {
    RecordsByKey goods("Select MaterialMojodiCode,Mojodi From MaterialMojodi", u"MaterialMojodiCode");
    forGoods(call, Column::byField(call.grid(), u"MaterialCode"), [&](int row, const QString& code) {
        if (const TZyQuery* item = goods.first(code)) call.grid().SetByField(u"Mojodi", row, item->text(u"Mojodi"));
    });
}

// With a first date alone: what lies before it.
QString periodOf(QString from, QString to, bool takesTheOneBefore) {
    // With a last date alone the period includes that day; with a first date alone it ends the day
    // before. The caller passes over rows that have neither.
    if (from.isEmpty()) return sql("FactorDate<=%s", to);
    if (to.isEmpty()) return sql("FactorDate<%s", from);
    if (takesTheOneBefore) {
        const QDate first = ShamsiTextToDate(from), last = ShamsiTextToDate(to);
        // The new end is set first, since the new beginning is counted back from it. For 02/11 to
        // 02/20 the distance is 9 days, so the period becomes 02/01 to 02/10: as long as the given
        // one and right before it.
        to = dayBefore(from);
        from = datePlus(to, -int(first.daysTo(last)));
    }
    return sql("FactorDate>=%s And FactorDate<=%s", from, to);
}

void movementInPeriod(EntryCall& call) {
    GridTable& grid = call.grid();
    const Items items = itemsOf(call.p1, u";"), fields = itemsOf(items[0], u"-"), dates = itemsOf(items[2], u"-"),
                lists = itemsOf(items[3], u"-");
    // The dash already parts the arrivals from the issues, so the kinds within one list are joined
    // by commas and turned into dashes for KindList.
    const auto kindsAt = [&](int at) { return KindList(lists.value(at).replace(u',', u'-')); };
    const StockKinds kinds =
        lists[0].isEmpty() ? StockKinds{kindsAt(1), {}} : StockKinds{kindsAt(0), kindsAt(1), StockKinds::Both::Cancels};
    const Column from = Column::byField(grid, dates[0]), to = Column::byField(grid, dates.value(1));
    forGoods(call, Column::byField(grid, fields[0]), [&](int row, const QString& code) {
        // Without dates the cell keeps its value instead of taking a total over all time.
        if (from.text(row).isEmpty() && to.text(row).isEmpty()) return;
        const QString period = periodOf(from.text(row), to.text(row), items.value(4) == u"-1");
        TZyQuery moves =
            companyRecords(sql("Select AType,FCount From %c Where MaterialCode=%s And %c", items[1], code, period));
        Amount net;
        for (; !moves.atEnd(); moves.next())
            net += kinds.signedCount(moves.integer(u"AType"), amountOrZero(moves.text(u"FCount")));
        // Written also when no movements were found, so that no figure of an earlier period is
        // left standing.
        grid.SetByField(fields[1], row, roundedText(net));
    });
}

struct NettingRule {
    bool withoutThisYearsCount = false;  // the stock count of the active year: kinds 101 and 121
};

void netRowsPutAside(Call& call, const NettingRule& rule) {
    GridTable& table = entryWorkTable();
    const Items items = commaItems(call.p1);
    const auto column = [&](const QString& field) { return Column::byField(table, field); };
    const Column count = column("FCount"), kind = column("AType"), year = column("SanadYear");
    const StockKinds kinds{kindsOrOption(items[0]), kindsOrOption(items[1])};
    // A row is left out when the rule asks for it and the row is a count of the active year.
    // Counts of other years still take part.
    const auto counts = [&](int row) {
        return !rule.withoutThisYearsCount || year.text(row) != session().ActiveYear.trimmed() ||
               (kind.text(row) != u"101" && kind.text(row) != u"121");
    };
    const std::vector<RowRun> runs = rowRuns({column(items.value(2, "MaterialCode"))}, table.rowCount() - 1);
    // The net goes into the first row of a run, the one that is kept. The other rows may be
    // removed only after this, since their quantities are part of the net.
    for (const RowRun run : runs) count.set(run.first, roundedText(netOfRun(table, run, count, kinds, counts)));
    keepOneOfEachRun(table, runs);
}

void fieldOfItems(Call& call) {
    const Items items = commaItems(call.p1);
    // The aliases give the lookup fixed names whatever field is asked for, even when that is
    // MaterialCode itself.
    RecordsByKey goods(sql("Select MaterialCode As ItemKey,%c As Wanted From Material", items[1]), u"ItemKey");
    const Column target = Column::byName(call.grid(), items[0]);
    forGoods(call, Column::byName(call.grid(), u"MaterialCode"), [&](int row, const QString& code) {
        if (const TZyQuery* item = goods.first(code)) target.set(row, item->text(u"Wanted"));
    });
}

constexpr auto nettingParameters = "in kinds,out kinds[,item field]";

}  // namespace

// The two SummingMojodi commands differ in the rule alone, so they share parameters and function.
extern const Commands entryStockCommands = {
    {"MaterialMojodi", In::PlainEntries, "item field-count field,in kinds,out kinds,[value of the store]",
     "Each item's stock in the active year; Fi and M2 take its last purchase price", stockAndPrice},
    {"FillMojodi", In::PlainEntries, "", "The field Mojodi takes each item's stock", stockOfView},
    {"MojodiKala", In::TabbedEntry,
     "item field-target;table;from field-to field;in kinds-out kinds;[-1 for the period before]",
     "Each item's arrivals less issues between the row's dates", movementInPeriod},
    {"SummingMojodi", In::PlainEntries, nettingParameters,
     "Of the rows that were put aside each item keeps its first, with the net quantity", with(netRowsPutAside, {})},
    {"SummingMojodiEini", In::PlainEntries, nettingParameters,
     "Of the rows that were put aside each item keeps its first, with the net quantity without this year's stock "
     "count",
     with(netRowsPutAside, {.withoutThisYearsCount = true})},
    {"MaterialLoad", In::PlainEntries, "column,field of Material", "Every row takes that field of its item",
     fieldOfItems},
};
