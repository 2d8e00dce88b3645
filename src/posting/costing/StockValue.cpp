/*
 * Values the stock of an item: each question is put together here, itemCost() finds the unit cost,
 * and valueOf() multiplies it by the units. questionOf() starts with first in, first out, and
 * chooseMethod() then sets the rule that the price kind asks for. The units are counted before
 * that, while the question still holds all input kinds. The functions for stock return zeros for
 * services, which unitCostsOfServices() prices from the year's bills instead.
 */
#include "posting/costing/StockValue.h"

#include "catalog/DocumentKinds.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "catalog/codes/ServiceCodes.h"
#include "catalog/tokens/DateParts.h"
#include "posting/costing/MovementReader.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

KindList kindsOf(const char* option) {
    return KindList(ResolvePlaceholder(QLatin1String(option)));
}

// Kinds of documents that tell the last purchase price: not all that bring goods, since returned goods come in at their
// sale price.
KindList purchaseKinds() {
    return KindList(QString("11-14-" + ResolvePlaceholder(QStringLiteral("[LastFiii]"))));
}

// The store is trimmed because only an empty one means all stores. The default kinds are looked up
// only if a caller passes none.
CostQuestion questionOf(const QString& item, const QString& date, const QString& store, const QString& priceColumn,
                        const KindList& inputs = kindsOf("[InputType]"),
                        const KindList& outputs = kindsOf("[ExitType]")) {
    return {.rule = fifoCosting,
            .item = item,
            .date = date,
            .inputs = inputs,
            .outputs = outputs,
            .store = store.trimmed(),
            .priceColumn = priceColumn,
            .purchaseKind = QStringLiteral("10"),
            .atOwnCost = true};
}

// Value of `count` units in stock. Units below 0 left before they came: a question about 0 units tells what they cost.
StockValue valueOf(Amount count, CostQuestion& question) {
    // A shortage is asked about as 0 units but valued as it is: a count of -3 at a unit cost of
    // 200 gives -600. The value is rounded, the unit cost isn't.
    question.count = std::max(count, Amount());
    const ItemCost cost = itemCost(question);
    return {count, shownAmount(cost.amount() * count), cost.unitCost.value_or(0)};
}

CostQuestion questionByKind(const QString& item, const QString& date, const QString& store, int priceKind) {
    // Kinds other than 1 get Fi, since priceColumnOf() would give an empty name for the last
    // purchase price, kind 2.
    return questionOf(item, date, store, priceColumnOf(priceKind == 1 ? 1 : 0));
}

const CostRule& ruleOf(int priceKind) {
    switch (priceKind) {
        case 0:
        case 1:
            return fifoCosting;
        case movingAverageMethod:
            return averageCosting;
        default:
            return latestCosting;
    }
}

void chooseMethod(CostQuestion& question, int priceKind) {
    question.rule = ruleOf(priceKind);
    // Only purchases may tell the last price. This drops other input kinds from the question, so a
    // count taken afterwards could miss goods.
    if (question.rule.method == CostRule::LatestArrival) question.inputs = purchaseKinds();
}

StockValue secondStock(const CostRule& rule, CostQuestion question) {
    if (isService(question.item)) return {};
    // Has to outlive both calls below, so that movements read for the count serve the cost, too.
    const CostingScope readsOnce;
    question.atOwnCost = false;
    question.rule = secondAverageCosting;  // only for countInStock(), so that it reads FactorInfoGha
    const Amount count = countInStock(question);
    question.rule = rule;
    return valueOf(count, question);
}

ItemCost issueCost(const QString& materialCode, const QString& date, Amount count, int kind,
                   std::optional<int> excludedRow, qint64 withoutDocument = 0) {
    const int priceKind = chosenPriceKind();
    CostQuestion question = questionByKind(materialCode, date, {}, priceKind);
    question.count = count;
    question.issueKind = kind;
    question.excludedRow = excludedRow;
    question.withoutDocument = withoutDocument;
    chooseMethod(question, priceKind);
    // No row becomes 0, that is, not stored yet: without a value the moving average would price
    // the whole stock instead of these units.
    if (question.rule.method == CostRule::Average) question.excludedRow = excludedRow.value_or(0);
    return itemCost(question);
}

}  // namespace

int chosenPriceKind() {
    return int(CleanTextToInt64(ResolvePlaceholder(QStringLiteral("[FiExecute]"))));
}

bool costsItemByItem(int priceKind) {
    return ruleOf(priceKind).method != CostRule::LatestArrival;
}

QString priceColumnOf(int priceKind, int known) {
    static const QStringList columns{QStringLiteral("Fi"), QStringLiteral("FiTamam"), QStringLiteral("Mavad")};
    // Tested before the range, as 3 isn't below a `known` of 2 or 3. Kind 2 gives an empty name if
    // 2 columns are known, and Mavad if 3 are. `known` mustn't exceed the three names in the list.
    if (priceKind == movingAverageMethod) return columns[0];
    return priceKind >= 0 && priceKind < known ? columns[priceKind] : QString();
}

StockValue GetStockFifoValue(const QString& materialCode, const QString& date, int priceKind, const QString& store) {
    if (isService(materialCode)) return {};
    const CostingScope readsOnce;
    CostQuestion question = questionByKind(materialCode.trimmed(), date, store, priceKind);
    const Amount count = countInStock(question);
    chooseMethod(question, priceKind);
    return valueOf(count, question);
}

double costOfIssue(const QString& materialCode, const QString& date, Amount count, int kind,
                   std::optional<int> excludedRow, qint64 withoutDocument) {
    return issueCost(materialCode, date, count, kind, excludedRow, withoutDocument).unitCost.value_or(0);
}

std::optional<Amount> knownCostOfIssue(const QString& materialCode, const QString& date, Amount count, int kind,
                                       int row) {
    const ItemCost cost = issueCost(materialCode, date, count, kind, row);
    // A cost of 0 counts only if itemCost() vouches for it by isKnown. Otherwise the caller gets
    // nothing, where costOfIssue() would return 0.
    return cost.isKnown || !cost.amount().isZero() ? std::optional(cost.amount()) : std::nullopt;
}

QHash<QString, Amount> unitCostsOfServices(const QStringList& items) {
    QStringList services;
    for (const QString& item : items)
        if (isService(item)) services << sql(u"%s", item);
    QHash<QString, Amount> costs;
    // An empty list would leave `In ()`, which SQL Server rejects.
    if (services.isEmpty()) return costs;
    const sqlserver::ResultSet sums =
        companyRecords(sql(u"Select MaterialCode,Sum(Bedehkar) As Paid,Sum(Bought) As Bought,"
                           u"Sum(Case When T1>0 Then T1 End) As Sold From ItemTrade Where SanadYear=%n "
                           u"And MaterialCode In (%c) Group By MaterialCode",
                           session().ActiveYear, services.join(u',')))
            .rows();
    const auto sum = [&sums](int row, int column) { return Amount(sums.number(row, column)); };
    // With 600 paid, 4 bought and 6 sold, a unit costs 600 / 6 = 100; with only 3 sold it costs
    // 600 / 4 = 150. Services without a row this year get no entry.
    for (int row = 0; row < sums.rowCount(); ++row)
        costs[sums.text(row, 0).trimmed()] = sum(row, 1) / std::max(sum(row, 2), sum(row, 3));
    return costs;
}

StockValue GetStockFifoValueBeforeDate(const QString& materialCode, const QString& date, int priceKind,
                                       const QString& store) {
    if (isService(materialCode)) return {};
    // The rule stays first in, first out, as chooseMethod() isn't called: `priceKind` picks only
    // the price column.
    CostQuestion question = questionOf(materialCode, dayBefore(date), store, priceColumnOf(priceKind));
    const QString ofYear = sql(u"SanadYear=%n", question.year),
                  ofStore = question.store.isEmpty() ? QString() : sql(u" And AnbarColCode=%s", question.store);
    MovementSource source{.table = QStringLiteral("FactorRow"),
                          .item = materialCode,
                          .condition = ofYear + sql(u" And AType=%n", openingKind) + ofStore,
                          .order = QStringLiteral("FacCode"),
                          .lineTotals = true};
    // Openings are summed whatever their date, so they count even if nothing lies before `date`.
    Amount opening, openingValue;
    const auto openings = loadMovements(source);
    for (const Movement& movement : openings->movements) {
        opening += movement.count;
        openingValue += movement.total;
    }

    // Openings are left out here because they are counted above. An opening of 10 units, then 5 in
    // and 3 out, makes a count of 12.
    source = {.table = QStringLiteral("FactorInfo"),
              .item = materialCode,
              .condition = ofYear + sql(u" And AType<>%n And FactorDate<%s", openingKind, date) + ofStore,
              .order = QStringLiteral("SanadYear,FactorDate,FactorId")};
    const Movements moved = loadMovements(source)->movements;
    const Amount count = opening + stockCount(moved, {question.inputs, question.outputs, StockKinds::Both::Cancels});
    // Without other movements the opening keeps its stored value and needs no costing; unitCost
    // stays 0 then. An opening of 0 units is worth 0, whatever its rows add up to.
    if (moved.empty()) return {count, opening.isZero() ? Amount() : shownAmount(openingValue)};
    return valueOf(count, question);
}

StockValue GetStockFifoValueGha(const QString& materialCode, const QString& date, int priceKind, const QString& store,
                                const KindList& inputs, const KindList& outputs) {
    // With 3 known columns, price kind 2 can take Mavad.
    return secondStock(priceKind == movingAverageMethod ? secondAverageCosting : secondFifoCosting,
                       questionOf(materialCode, date, store, priceColumnOf(priceKind, 3), inputs, outputs));
}

StockValue GetStockFifoValueGha3(const QString& materialCode, const QString& date, int priceKind, const QString& store,
                                 const KindList& inputs, const KindList& outputs) {
    return secondStock(secondAverageCosting,
                       questionOf(materialCode, date, store, priceColumnOf(priceKind, 3), inputs, outputs));
}
