// An item's card with costs. K1 to K3 are count, unit cost and value of what left, F1 to F3 of what came, and Pmmon,
// Pmmon1 and Pmmon2 of what remains.
#include "actions/engines/stock/CalcFifoCost.h"
#include "forms/list/commands/stock/StockRow.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Prices a card from top to bottom while it carries a running value, count and average from row to
// row. For most issues priceCard has askCost turn the command's parameter into a call of the
// rule's cost function, and writeCost spreads the answer over the result columns; other rows take
// the running average. Each row's remainder is written before the next row is read, because an
// arrival may start again from the remainder above it. The rows must therefore stand in the order
// of the movements, with Pmmon filled.
struct PricedRule {
    decltype(&CalcFifoCost) cost;
    // Arrivals of these kinds keep their own F2 and F3; those of other kinds are valued at the
    // running average.
    const char16_t* purchases;
    bool restartsAtRemainder = false;
};

QString askCost(ListCall& call, const PricedRule& rule, const StockRow& row) {
    const Items items = itemsOf(call.p1, u","), parts = itemsOf(items[0], u"$"), output = itemsOf(items[1], u"$");
    const Items marked = itemsOf(items[2], u"^"), dashed = itemsOf(marked[0], u"-"), extras = itemsOf(dashed[0], u"$");
    QString suffix = marked.value(1);
    if (suffix.contains(u'[')) suffix = call.form.ExpandSqlText(suffix, true).trimmed();
    // A column named after the dash overrides the suffix behind the ^.
    if (dashed.size() > 1) suffix = row.text(dashed[1]);
    if (!extras[0].isEmpty()) call.result = row.text(extras[0]);

    // With selection A, key 7 and suffix 3 the cost function gets A-7#3; an empty key or suffix
    // leaves out its sign as well.
    QString selection = parts[0], wanted = output[0];
    if (const QString key = output.size() > 1 ? row.text(output[1]) : QString(); !key.isEmpty())
        selection += u'-' + key;
    if (!suffix.isEmpty()) selection += u'#' + suffix;
    if (!extras.value(1).isEmpty()) wanted += u'*' + extras[1] + u'*' + (extras.size() == 3 ? extras[2] : QString());
    return rule.cost(call.form.filter, selection, row.text(parts[1]), row.text(parts[2]), itemsOf(parts[4], u":")[1],
                     itemsOf(parts[5], u":")[1], row.amount(parts[3]), wanted);
}

void writeCost(const StockRow& row, const QString& output, const QString& answer) {
    if (!output.contains(u'-')) return row.set(output, amountOrZero(answer));
    // Answer "-5-7" for the columns "A:x-B" puts 5 into A and 7 into B. "None", or too few values,
    // empties the columns left over.
    QStringList values = answer == u"None" ? QStringList() : SplitText(answer, u"-");
    if (!values.isEmpty() && values.first().isEmpty()) values.removeFirst();
    for (int index = 0; const QString& target : itemsOf(output, u"-"))
        row.set(itemsOf(target, u":")[0], values.value(index++));
}

void priceCard(ListCall& call, const PricedRule& rule) {
    const KindList purchases(rule.purchases);
    const CostingScope scope;
    QString average = "0", known = "0";
    Amount value, count;
    forEachStockRow(call.memory(), [&](const StockRow& row) {
        const Amount out = row.amount(u"K1"), in = row.amount(u"F1");
        if (!out.isZero() && !row.text(u"AType").contains(u"12")) {
            // Keeps the last average other than 0, to stand in when the cost function answers 0.
            if (average != u"0") known = average;
            average = askCost(call, rule, row);
            if (average == u"0") average = known;
            writeCost(row, itemsOf(itemsOf(call.p1, u",")[1], u"$")[0], average);
            row.set(u"K3", out * row.amount(u"K2"));
        } else if (!out.isZero() && row.kind() == 12) {
            row.set(u"K2", amountOrZero(average));
            row.set(u"K3", out * row.amount(u"K2"));
        }
        if (!in.isZero() && !purchases.contains(row.kind())) {
            row.set(u"F2", amountOrZero(average));
            row.set(u"F3", in * row.amount(u"F2"));
        }
        const StockRow above{row.table, row.number - 1};
        // With no value left, an arrival starts a new count, so that old pieces don't thin out its
        // price.
        if (!in.isZero() && value.isZero()) count = {};
        if (!in.isZero() && rule.restartsAtRemainder && above.number > 0 && !above.amount(u"Pmmon2").isZero()) {
            value = above.amount(u"Pmmon2");
            count = above.amount(u"Pmmon");
        }
        // A row with F1 counts as an arrival only. From a value of 100 for 10 pieces, 5 more for
        // 80 give 180 for 15, an average of 12.
        value += in.isZero() ? -row.amount(u"K3") : row.amount(u"F3");
        count += in.isZero() ? -out : in;
        // A remainder this small counts as none; the division is skipped and the last average
        // stays for the rows below.
        if (magnitude(count) < Amount(0.0001))
            count = {};
        else
            average = roundedText(value / count);
        if (!row.amount(u"Pmmon").isZero()) row.set(u"Pmmon1", average);
        row.set(u"Pmmon2", row.amount(u"Pmmon") * row.amount(u"Pmmon1"));
    });
}

constexpr char form[] =
    "selection$date column$item column$count column$:in kinds$:out kinds, cost column, result column";

}  // namespace

extern const Commands listPricedCardCommands = {
    {"FifoSgGrid", In::List2, form, "Prices the issues of an item's card and what remains after each row",
     with(priceCard, {CalcFifoCost, u"14-11-113-111-122-159", true})},
    {"FifoSgGridGha", In::List2, form,
     "Prices the issues of the second stock on an item's card and what remains after each row",
     with(priceCard, {CalcFifoCostGha, u"114-14-11-113-111-159"})},
};
