/*
 * Turns the compact text arguments of the two cost functions into a CostQuestion, has itemCost
 * answer it, and writes the answer as text. The selection gives the rule, store and row to leave
 * out; the output text says which fields to quote beside the cost. The two functions share these
 * readers but have their own tables of modes.
 */
#include "actions/engines/stock/CalcFifoCost.h"

#include "session/Services.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <span>

namespace {

struct Mode {
    char digit;
    CostRule rule;
};
// The digits are looked up per table, so 2 means another rule in secondModes than here.
constexpr Mode firstModes[] = {{'1', fifoCosting},    {'5', fifoOfAllInputs}, {'2', latestCosting},
                               {'3', averageCosting}, {'4', newestCosting},   {'6', storedPriceCosting}};
constexpr Mode secondModes[] = {{'1', secondFifoCosting}, {'2', secondLatestCosting}, {'3', secondAverageCosting}};

CostRule ruleOf(const QString& mode, std::span<const Mode> known) {
    for (const auto& [digit, rule] : known)
        if (mode == QLatin1Char(digit)) return rule;
    // An unknown digit isn't refused; it yields a default CostRule.
    return {};
}

// The row that is being typed into the document on show. A stored row isn't given, since it counts as a movement.
StockCost typedRow() {
    const GridTable* document = services().documents->onShow();
    const int row = document ? document->currentRow() : 0;
    // A filled FacCode marks the row as stored. The empty answer then keeps it from being counted
    // twice.
    if (!document || !document->GetByField(u"FacCode", row).isEmpty()) return {};
    return {amountOrZero(document->GetByField(u"FCount", row)), amountOrZero(document->GetByField(u"Price", row))};
}

void readOutput(CostQuestion& question, QString text) {
    // The part behind the stars is taken off first. "0-n:S.Name*Price*3" gives the price column
    // Price and the purchase kind 3, and leaves "0-n:S.Name", from which the loop below quotes
    // Name.
    if (text.contains(u'*')) {
        const QStringList parts = SplitText(text, u"*");
        text = parts[0];
        question.priceColumn = parts[1];
        if (parts.size() == 3) question.purchaseKind = parts[2];
    }
    if (!text.contains(u'-')) return;
    for (const QString& item : SplitText(text, u"-").mid(1)) {  // the first stands for the cost itself
        const QString field = item.section(u':', 1).trimmed();
        question.quoted << (field.contains(u'.') ? field.section(u'.', 1) : field);
    }
}

QString written(const CostQuestion& question, const ItemCost& cost) {
    // No cost found gives an empty text, which the caller can tell from a cost of 0.
    if (!cost.unitCost) return {};
    if (question.quoted.isEmpty() || question.rule.method == CostRule::StoredPrice) return numberText(*cost.unitCost);
    QString text = FormatRoundNumber(WithDecimals, *cost.unitCost);
    if (question.tellsBatches && question.rule.fixedBatches) {
        // Each batch adds five values, each followed by a dash, so the text also ends with a dash.
        text += u'-';
        for (const UsedBatch& batch : cost.batches)
            for (const QString& value : {batch.kind, batch.number, batch.date, batch.count.text(), batch.price.text()})
                text += value + u'-';
        return text;
    }
    // A missing value is written as a blank, so that the later ones keep their positions.
    for (qsizetype i = 0; i < question.quoted.size(); ++i) text += u'-' + cost.quoted.value(i, QStringLiteral(" "));
    return text;
}

void readSelection(CostQuestion& question, QString text, std::span<const Mode> known, const FilterAnswer& filter) {
    // The sign takes the store from the filter, and it is cut off with everything behind it before
    // the rest is read. "1-7@" means mode 1 without row 7.
    if (text.contains(u'@')) {
        question.store = filter.FilterStoreCode.trimmed();
        text = text.section(u'@', 0, 0);
    }
    question.rule = ruleOf(text.section(u'-', 0, 0).trimmed(), known);
    // A number that is absent or 0 excludes no row.
    if (const int row = int(CleanTextToInt64(text.section(u'-', 1, 1)))) question.excludedRow = row;
}

}  // namespace

void chooseCosting(CostQuestion& question, const QString& text, const FilterAnswer& filter) {
    readSelection(question, text, firstModes, filter);
}

void narrow(CostQuestion& question, const QString& text, FilterAnswer& filter) {
    if (text.contains(u'=')) {
        // The store is written to the caller's filter as well, so it remains set there after the
        // call.
        filter.FilterStoreCode = text.section(u'=', 1);
        question.store = filter.FilterStoreCode.trimmed();
    } else if (text == u"&") {
        question.openRow = typedRow();
    } else {
        question.account = text;
    }
}

QString CalcFifoCost(FilterAnswer& filter, const QString& selection, const QString& date, const QString& materialCode,
                     const QString& inTypes, const QString& outTypes, Amount count, const QString& output) {
    CostQuestion question{
        .item = materialCode, .date = date, .inputs = KindList(inTypes), .outputs = KindList(outTypes)};
    // Here the sign of the count is dropped, so an output given as -3 is costed like 3.
    // CalcFifoCostGha passes the count on as it comes.
    question.count = magnitude(count);
    const QStringList parts = SplitText(selection, u"#");
    // Has to run before chooseCosting: with "1@#=5" it puts store 5 into the filter, and the @
    // then reads it from there.
    if (parts.size() > 1) narrow(question, parts[1], filter);
    chooseCosting(question, parts[0], filter);
    question.tellsBatches = output.contains(u'>');
    // With batches asked for, the first character is removed, so the mark doesn't get into the
    // parts that are read.
    readOutput(question, question.tellsBatches ? output.mid(1) : output);
    return written(question, itemCost(question));
}

QString CalcFifoCostGha(FilterAnswer& filter, const QString& selection, const QString& date,
                        const QString& materialCode, const QString& inTypes, const QString& outTypes, Amount count,
                        const QString& output) {
    CostQuestion question{
        .item = materialCode, .date = date, .inputs = KindList(inTypes), .outputs = KindList(outTypes), .count = count};
    // The whole selection is read at once; this function knows no part behind a # and never asks
    // for batches.
    readSelection(question, selection, secondModes, filter);
    readOutput(question, output);
    return written(question, itemCost(question));
}
