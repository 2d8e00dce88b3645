// Quantities and recent purchase prices of a list's items, from the stored documents.
#include "catalog/DocumentKinds.h"
#include "forms/list/commands/stock/StockRow.h"
#include "posting/costing/OpenBatches.h"
#include "toolkit/values/AmountRules.h"

namespace {

QString ofItem(const QString& code) {
    return sql(u"MaterialCode=%s", code);
}

struct Counting {
    bool byOptions = false, ofStore = false, ofActiveYear = false;
    bool blankTakesOption = false;       // a list of kinds that the script leaves empty
    const char16_t* pricing = u"11-14";  // null: every kind that comes in
};

void countStock(ListCall& call, const Counting& rule) {
    const Items items = commaItems(call.p1), columns = itemsOf(items[0], u"-");
    const auto kindsOf = [&](int index, const QString& option) {
        return kindsOrOption(
            rule.byOptions || (rule.blankTakesOption && items[index].trimmed().isEmpty()) ? option : items[index]);
    };
    const StockKinds kinds{kindsOf(1, "[InputType]"), kindsOf(2, "[ExitType]")};
    const KindList pricing = rule.pricing ? kindsOrOption(QString::fromUtf16(rule.pricing)) : kinds.in;
    const QString years = rule.ofActiveYear ? sql(u" And SanadYear=%n", session().ActiveYear)
                                            : sql(u" And SanadYear<>%n", session().NewYearValue);
    const int first = rule.ofStore ? 1 : 0;
    forEachStockRow(call.grid(), [&](const StockRow& row) {
        const QString store = rule.ofStore ? sql(u" And AnbarColCode=%s", row.text(columns[0])) : QString();
        const StockOnHand stock = stockOnHand(rule.ofActiveYear ? "FactorFull" : "FactorRow",
                                              ofItem(row.text(columns[first])) + years + store, kinds, pricing);
        const Amount price = stock.lastPrice.value_or(row.amount(u"M2"));
        row.set(columns[first + 1], stock.count);
        if (!rule.ofActiveYear) row.set(u"M2", price);
        if (rule.byOptions) row.set(u"Price", stock.count * price);
    });
}

void countKinds(ListCall& call) {
    const Items items = commaItems(call.p1);
    const StockKinds kinds{KindList(items[2]), KindList(items[3]), StockKinds::Both::Cancels};
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        row.set(items[1], stockOnHand("FactorRow", ofItem(row.text(items[0])), kinds).count);
    });
}

void countConsigned(ListCall& call) {
    const Items items = commaItems(call.p1);
    const StockKinds kinds{KindList(items[3]), KindList(items[4]), StockKinds::Both::Cancels};
    TZyQuery move =
        companyRecords(sql(u"Select %i As KeyA,%i As KeyB,AType,FCount From %c Where (%c) And SanadYear=%n",
                           items[0].trimmed(), items[1].trimmed(), items[2], items[6], session().ActiveYear));
    QHash<std::pair<QString, QString>, Amount> held;
    for (; !move.atEnd(); move.next())
        held[{move.text(0).trimmed(), move.text(1).trimmed()}] +=
            kinds.signedCount(move.integer(u"AType"), amountOrZero(move.text(u"FCount")));
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        row.set(items[5], held.value({row.text(items[0]), row.text(items[1])}));
    });
}

// Of the whole year, however little of it the list shows.
void writeOpenBatches(ListCall& call) {
    QHash<QString, Amount> left;
    for (const OpenBatch& batch : openBatches()) left[batch.row] = batch.left;
    forEachStockRow(call.grid(),
                    [&](const StockRow& row) { row.set(u"MMMM", left.value(row.text(u"FacCode")).text()); });
}

void tagUnsold(ListCall& call) {
    const QString column = commaItems(call.p1)[0];
    QSet<QString> sold;
    for (TZyQuery items = companyRecords(sql("Select Distinct MaterialCode From FactorRow Where AType=%n", saleKind));
         !items.atEnd(); items.next())
        sold.insert(items.text(0).trimmed());
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        if (!sold.contains(row.text(column))) row.set(u"Tag", "1");
    });
}

// Each year may have its own bill of a product: the latest one counts.
void addComponents(ListCall& call) {
    const Items items = commaItems(call.p1);
    const auto rows = firstRowOfItems(call.memory());
    forEachStockRow(call.memory(), [&](const StockRow& product) {
        if (product.text(items[0]).isEmpty()) return;
        const Amount made = product.amount(items[2]);
        TZyQuery parts = companyRecords(
            sql(u"Select MaterialCode,FCount From [Analyze] Where MahsoulCode=%s And IsNull(SanadYear,0)=(Select "
                u"Max(IsNull(b.SanadYear,0)) From [Analyze] b Where b.MahsoulCode=%s And IsNull(b.SanadYear,0)<=%n)",
                product.text(items[0]), product.text(items[0]), session().ActiveYear));
        for (; !parts.atEnd(); parts.next())
            if (const StockRow row{product.table, rows.value(parts.text(0).trimmed())}; row.number > 0)
                row.set(items[1], row.amount(items[1]) + made * amountOrZero(parts.text(u"FCount")));
    });
}

void listItemSums(ListCall& call) {
    const Items items = commaItems(call.p1);
    const QString condition = call.form.ExpandSqlText(items[4], false);
    TZyQuery sums = companyRecords(sql(
        u"Select n.MaterialCode,n.MaterialName,s.MCount,s.MPrice From (Select Distinct MaterialCode,MaterialName From FactorRow Where %c) n "
        u"Join (Select MaterialCode,Sum(FCount) As MCount,Sum(Price) As MPrice From FactorRow Where %c Group By MaterialCode) s "
        u"On s.MaterialCode=n.MaterialCode Order By n.MaterialCode",
        condition, condition));
    for (StockRow row{call.memory(), 1}; !sums.atEnd(); sums.next(), ++row.number) {
        if (row.number >= call.memory().rowCount()) call.memory().AppRow(row.number, call.grid());
        for (int field = 0; field < 4; ++field) row.set(items[field], sums.text(field));
    }
}

}  // namespace

extern const Commands listStockOnHandCommands = {
    {"MaterialMojodi", In::PlainLists, "item column-count column, in kinds, out kinds",
     "Writes each item's stock, and its last purchase price into M2", with(countStock, {})},
    {"MaterialMojodi", In::TabbedList, "item column-count column, in kinds, out kinds",
     "Writes each item's stock in the active year", with(countStock, {.ofActiveYear = true})},
    {"MaterialMojodiLastFi", In::List, "item column-count column",
     "Stock, last price and value, by the kinds of the options",
     with(countStock, {.byOptions = true, .pricing = u"[LastFiii]"})},
    {"MaterialMojodiC", In::List, "store column-item column-count column, in kinds, out kinds",
     "The stock in each row's store, and the price of the last return",
     with(countStock, {.ofStore = true, .blankTakesOption = true, .pricing = u"10"})},
    {"MaterialMojodiC", In::List2, "store column-item column-count column, in kinds, out kinds",
     "The stock in each row's store, and the price of the last arrival",
     with(countStock, {.ofStore = true, .pricing = nullptr})},
    {"BatchesLeft", In::List, "", "Writes into MMMM what is left of the batch that the row FacCode brought",
     writeOpenBatches},
    {"MaterialRaked", In::List, "item column", "Tags the items that were never sold", tagUnsold},
    {"FillCount", In::PlainLists, "item column, column, in kinds, out kinds",
     "Writes each item's net quantity over all years", countKinds},
    {"MohasebehKalaAmani", In::PlainLists, "key column, key column, table, in kinds, out kinds, column, condition",
     "Writes the year's net quantity of each pair of keys, such as an item in a customer's keeping", countConsigned},
    {"FillAnalyze", In::PlainLists, "product column, need column, quantity column",
     "Adds what the products need to the rows of their components", addComponents},
    {"FillMahSoul", In::PlainLists, "code column, name column, count column, amount column, condition",
     "Lists the items of the documents' rows with their sums", listItemSums},
};
