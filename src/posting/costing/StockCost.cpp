/*
 * Answers what one unit of an item costs on a day, worked out from the item's stock movements by
 * the method that its cost rule names. itemCost() hands the question to one function per method;
 * these load the movements up to the day through sourceOf() and, with `atOwnCost`, first correct
 * them for returns and receipts. If goods are short or have no price by then, a second load brings
 * the movements after the day, whose arrivals give the price. Questions about single issues share
 * an IssueWalk, kept with the loaded movements, and are cheapest in the order of these movements.
 * itemCost() also overwrites the global variable KhabKalaVar, so scripts see what the last call
 * left there.
 */
#include "posting/costing/StockCost.h"

#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "posting/costing/MovementReader.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

// This field isn't read like other quoted ones: sourceOf() loads `expiryDay` in its place, and
// quote() fills in the text that fifo() took from the oldest batch in stock.
bool isExpiry(const CostQuestion& question, const QString& field) {
    return question.rule.quotesExpiry && field == u"avalinenghezaa";
}

void tellScripts(const QString& text) {
    TDualList& variables = GlobalVariables();
    if (variables.ItemByName(u"KhabKalaVar"))
        variables.SetByName(u"KhabKalaVar", text);
    else
        variables.AddItem(QStringLiteral("KhabKalaVar"), text);
}

// Builds the query for either side of the question's date: up to it through `until`, or after it
// with `afterDate`. Both share the other conditions, so that later arrivals belong to the same
// account, store and price column as the stock they complete.
MovementSource sourceOf(const CostQuestion& question, bool afterDate = false) {
    const CostRule& rule = question.rule;
    const bool narrowed = !question.account.isEmpty() || !question.store.isEmpty(), quotes = !question.quoted.isEmpty();
    // With `atOwnCost`, purchases of later years don't price a shortage of this year: the next year has opened with the
    // value that the stock had.
    const bool everyYear = afterDate ? !question.atOwnCost : rule.listsEveryYear && quotes && !narrowed;
    MovementSource source;
    source.table = QLatin1String(rule.table);
    source.item = question.item;
    QStringList conditions;
    if (afterDate)
        conditions << sql(u"FactorDate>%s", question.date);
    else
        source.until = question.date;
    if (!everyYear) conditions << sql(u"SanadYear=%n", question.year);
    // Rows of kind 37 drop out only where the query is bound to one year and the rule doesn't ask
    // for corrections; a query over every year keeps them.
    if (!everyYear && !rule.corrections) conditions << QStringLiteral("Stype<>37");
    if (question.withoutDocument != 0)
        conditions << sql(u"FacCode Not In (Select FacCode From FactorRow Where FactorId=%n)",
                          question.withoutDocument);
    if (!question.account.isEmpty()) conditions << sql(u"SubjectCode=%s", question.account);
    if (!question.store.isEmpty()) conditions << sql(u"AnbarColCode=%s", question.store);
    source.condition = conditions.join(QStringLiteral(" And "));

    // The minus puts higher kinds first within a day: kind 14 comes before kind 10, as -14 is less
    // than -10. placeOf() repeats this order for an issue that isn't stored yet, so change both
    // together.
    source.order = QStringLiteral("FactorDate,-AType,FactorNum,FacCode");
    if (rule.method == CostRule::AverageShown) source.order = QStringLiteral("SanadYear,FactorDate,FactorId,FacCode");

    source.priceColumn = question.priceColumn;
    source.purchaseKind = question.purchaseKind;
    source.lineTotals = rule.method != CostRule::Fifo && rule.method != CostRule::LatestArrival;
    source.takesBack = question.atOwnCost;
    // Other price columns than Fi include the invoice's charges and discount already.
    source.netOfInvoice = question.atOwnCost && question.priceColumn == u"Fi";
    // newestArrivals() adds up `signedCount` to get the stock, so the counts must come with their
    // sign there.
    source.signedCounts = rule.method == CostRule::NewestArrivals;
    // With `excludedRow`, fifo() walks over the issues up to that row, so the issues must then be
    // loaded row by row, too.
    source.onlyBatches = question.atOwnCost && rule.method == CostRule::Fifo && rule.fixedBatches && !afterDate &&
                         !quotes && !question.tellsBatches && !question.excludedRow;
    // An empty field name isn't loaded, but quote() still answers it with an empty text, so the
    // values keep the places of the fields.
    for (const QString& field : question.quoted)
        if (!field.isEmpty()) source.further << (isExpiry(question, field) ? expiryDay : field);
    if (question.tellsBatches) source.further << QStringLiteral("ATypeText") << QStringLiteral("FactorNum");
    return source;
}

// Date of a movement; invalid for a row without a date, however that is written: "", "0000/00/00", an empty mask.
QDate dateOf(const LoadedMovements& loaded, const Movement& movement) {
    const QString text = loaded.text(movement, QStringLiteral("FactorDate")).trimmed();
    return readDateText(text) ? ShamsiTextToDate(text) : QDate();
}

// Average age of batches in days on the date `day`, weighted by `ageWeight`; 0 if none has a date.
double ageOf(const std::vector<PricedPart>& parts, const QString& day, const LoadedMovements& loaded,
             const Movements& movements) {
    QDate today;
    // If the day can't be read and `today` stays invalid, daysTo() gives 0 for each batch, and so
    // the average age is 0.
    TryShamsiTextToDate(day.trimmed(), today);
    Amount days, weight;
    for (const PricedPart& part : parts) {
        const QDate date = dateOf(loaded, movements[size_t(part.movement)]);
        if (!date.isValid()) continue;
        // Weights 10 and 30 with ages of 30 and 10 days give (300 + 300) / 40 = 15 days. A batch
        // that came after `day` counts with negative days. One without a date is left out of both
        // sums, so it doesn't pull the age towards 0.
        days += Amount(double(date.daysTo(today))) * part.ageWeight;
        weight += part.ageWeight;
    }
    return weight.isZero() ? 0 : days.toDouble() / weight.toDouble();
}

QStringList quote(const CostQuestion& question, const LoadedMovements& loaded, const Movement& movement,
                  const QString& expiry = {}) {
    QStringList values;
    for (const QString& field : question.quoted)
        values << (isExpiry(question, field) ? expiry : field.isEmpty() ? QString() : loaded.text(movement, field));
    return values;
}

// `part.movement` is an index into the list that was costed. It fits `loaded.movements` only while
// both have the same order and length.
std::vector<UsedBatch> batchesOf(const LoadedMovements& loaded, const std::vector<PricedPart>& parts) {
    std::vector<UsedBatch> batches;
    for (const PricedPart& part : parts) {
        const Movement& movement = loaded.movements[size_t(part.movement)];
        batches.push_back({loaded.text(movement, QStringLiteral("ATypeText")),
                           loaded.text(movement, QStringLiteral("FactorNum")),
                           loaded.text(movement, QStringLiteral("FactorDate")), part.count, part.price});
    }
    return batches;
}

// Drops the opening stock of all years but the first: it consists of goods that were carried over.
void dropLaterOpenings(Movements& movements) {
    // If the first year is 1400, the opening of 1400 stays and that of 1401 goes. Erasing shifts
    // the places, so an index into the shortened list doesn't fit the loaded one any more.
    const int firstYear = int(CleanTextToInt64(session().FirstInvoiceYear));
    std::erase_if(movements, [firstYear](const Movement& m) { return m.kind == openingKind && m.year != firstYear; });
}

// Tells whether keepOwnCosts() has anything to correct, which spares most callers' lists a copy
// when it doesn't.
bool hasReturnsOrReceipts(const Movements& movements) {
    return std::ranges::any_of(
        movements, [](const Movement& m) { return m.kind == purchaseReturnKind || m.kind == stockReceiptKind; });
}

// Returns go first, so that receipts are priced from the purchases as the returns have left them.
// Both steps must keep the number and order of the movements: keptArrivals() cuts its part off by
// count, and fifo() uses places in the corrected list for the loaded one.
void keepOwnCosts(const CostQuestion& question, Movements& movements) {
    takeBackPurchases(movements, {question.inputs, question.outputs});
    priceReceipts(movements);
}

// Movements of `stock`. With `atOwnCost`, they are a corrected copy if goods went back to a supplier or came by a stock
// receipt.
const Movements& keptMovements(const CostQuestion& question, const LoadedMovements& stock, Movements& copy) {
    // The result refers either to `stock` or to `copy`, so both must live as long as it is used.
    if (!question.atOwnCost || !hasReturnsOrReceipts(stock.movements)) return stock.movements;
    copy = stock.movements;
    keepOwnCosts(question, copy);
    return copy;
}

// Movements after the question's date (`later`). With `atOwnCost`, they are corrected if goods went back to a supplier
// or came by a stock receipt. This takes the earlier movements (`stock`), too, since a return may cancel an earlier
// purchase.
Movements keptArrivals(const CostQuestion& question, const LoadedMovements& stock, const LoadedMovements& later) {
    if (!question.atOwnCost || !hasReturnsOrReceipts(later.movements)) return later.movements;
    // With 5 earlier and 3 later movements, the correction sees 8, and the last 3 are returned.
    // Corrected alone, the later ones couldn't reach a purchase among the 5.
    Movements all = stock.movements;
    all.insert(all.end(), later.movements.begin(), later.movements.end());
    keepOwnCosts(question, all);
    return {all.end() - std::ssize(later.movements), all.end()};
}

// Movements after the question's date. Their arrivals price goods that no earlier arrival has priced.
Movements cameLater(const CostQuestion& question, const LoadedMovements& stock, const MovementSource& source) {
    Movements arrivals = keptArrivals(question, stock, *loadMovements(source));
    dropLaterOpenings(arrivals);
    return arrivals;
}

// Gives 0 if nothing arrives later. Arrivals with a count of zero are passed over, since they
// bring no units whose price could be used.
double firstLaterPrice(const CostQuestion& question, const LoadedMovements& stock, const KindList& arrivals) {
    const Movements later = cameLater(question, stock, sourceOf(question, true));
    const auto first = std::ranges::find_if(
        later, [&](const Movement& each) { return arrivals.contains(each.kind) && !each.count.isZero(); });
    return first == later.end() ? 0 : first->price.toDouble();
}

// Cost of the units that earlier issues took beyond the stock. The first of the later arrivals belong to those issues.
StockCost owedBefore(const Movements& movements, const Movements& arrivals, const FifoRule& rule) {
    // Asking for zero units leaves just the shortage that the earlier issues have caused; the
    // arrivals then price that part alone.
    FifoCost owed = fifoCost(movements, rule, {});
    priceShortage(owed, arrivals, rule);
    return owed.priced;
}

}  // namespace

// Movements of an item whose issues are costed one after the other, as those of a day's productions. What stands before
// an issue is summed on from the issue before it: from the first movement on, a save would take seconds.
struct IssueWalk {
    // `left`, `came` and `average` depend on these kinds, so walkOf() starts a new walk if a
    // question has others.
    const KindList inputs, outputs;
    // Must stand before `movements`: keptMovements() fills it while `movements` is initialised. A
    // copied walk would still refer to the list of the first one.
    Movements copy;
    const Movements& movements;  // see keptMovements()
    size_t place = 0;            // place of the issue
    AverageCost average;         // for Average: the stock before the issue
    Amount came, left;           // for Fifo: units that all movements bring, and those that left before the issue
    Movements batches;           // for Fifo: movements of arrivalKinds

    IssueWalk(const CostQuestion& question, const LoadedMovements& stock)
        : inputs(question.inputs), outputs(question.outputs), movements(keptMovements(question, stock, copy)) {
        if (question.rule.method != CostRule::Fifo) return;
        // Unlike `left`, these two don't depend on the place of the issue, so they are gathered
        // once, and goTo() needn't reset them.
        for (const Movement& movement : movements) {
            if (inputs.contains(movement.kind)) came += movement.count;
            if (arrivalKinds.contains(movement.kind)) batches.push_back(movement);
        }
    }

    // Searches from the current place first, since issues mostly come in order, and then from the
    // start. A row that is nowhere gets the place behind the last movement, so the whole list
    // counts as earlier.
    size_t placeOf(int row) const {
        const auto isOwn = [row](const Movement& movement) { return movement.row == row; };
        const auto next = std::find_if(movements.begin() + std::ptrdiff_t(place), movements.end(), isOwn);
        return size_t((next != movements.end() ? next : std::ranges::find_if(movements, isOwn)) - movements.begin());
    }

    // Passes each movement before `issue`, but not the issue itself. Sums can't be taken back, so
    // a step backwards starts again from the first movement. Calls on one walk must hand over a
    // `pass` that does the same, or the sums mix.
    void goTo(size_t issue, const std::function<void(const Movement&)>& pass) {
        if (issue < place) {
            place = 0;
            average = {};
            left = {};
        }
        for (; place < issue; ++place) pass(movements[place]);
    }

    // Units in stock without the issue and later ones.
    Amount onHand() const {
        // With 100 units come and 30 left before, an issue finds 70. If the movement itself brings
        // 20 units, these are part of the 100 and are taken off: 50.
        const bool comesIn = place < movements.size() && inputs.contains(movements[place].kind);
        return came - left - (comesIn ? movements[place].count : Amount());
    }
};

namespace {

IssueWalk& walkOf(const CostQuestion& question, const LoadedMovements& stock) {
    // The walk belongs to the loaded movements, so it goes on from one question to the next as
    // long as these are shared.
    std::shared_ptr<IssueWalk>& walk = stock.issues;
    if (!walk || walk->inputs != question.inputs || walk->outputs != question.outputs)
        walk = std::make_shared<IssueWalk>(question, stock);
    return *walk;
}

// Finds the batches that the units come from, prices what is missing from later arrivals, and
// divides value by count. The age and the quoted fields come from the same batches.
ItemCost fifo(const CostQuestion& question) {
    const auto stock = loadMovements(sourceOf(question));
    std::optional<Amount> onHand = stock->stock;
    // Goods that come in, such as surplus from a stock count, count as the oldest units in stock if their cost is asked
    // for.
    if (onHand && question.inputs.contains(question.issueKind)) *onHand += question.count;
    IssueWalk* walk = nullptr;
    // Quoted fields rule the walk out: its costing runs over `batches`, whose places don't fit
    // `stock->movements`, where the texts are looked up.
    if (question.excludedRow && question.atOwnCost && question.rule.fixedBatches && question.quoted.isEmpty()) {
        walk = &walkOf(question, *stock);
        walk->goTo(walk->placeOf(*question.excludedRow), [walk](const Movement& earlier) {
            if (walk->outputs.contains(earlier.kind)) walk->left += earlier.count;
        });
        // Replaces the total read above, which knows nothing of the issue's place among the
        // movements.
        onHand = walk->onHand();
    }
    // With fixed batches, only `arrivalKinds` can give a price, while the other inputs still count
    // towards the stock. Otherwise each input is a batch.
    const FifoRule rule{.batches = question.rule.fixedBatches ? arrivalKinds : question.inputs,
                        .inputs = question.inputs,
                        .outputs = question.outputs,
                        .excludedRow = question.excludedRow,
                        .pricesFound = question.atOwnCost,
                        .onHand = onHand};
    Movements copy;
    const Movements& movements = walk ? walk->batches : keptMovements(question, *stock, copy);
    FifoCost cost = fifoCost(movements, rule, question.count);
    if (question.atOwnCost && question.count > Amount() && cost.shortage.isZero() && cost.priced.count.isZero())
        // Goods that came in before any purchase, such as surplus from a stock count, cost as much as the first
        // purchase.
        return {firstLaterPrice(question, *stock, rule.batches)};
    ItemCost answer{.ageInDays = ageOf(cost.parts, question.date, *stock, movements)};

    std::shared_ptr<const LoadedMovements> later;
    Movements arrivals;
    if (cost.shortage > Amount()) {
        later = loadMovements(sourceOf(question, true));
        arrivals = keptArrivals(question, *stock, *later);
        if (!question.rule.laterOpenings) dropLaterOpenings(arrivals);
        priceShortage(cost, arrivals, rule);
        // These batches came after the question's date, so the age turns negative; it replaces the
        // age of the batches in stock.
        answer.ageInDays = ageOf(cost.later, question.date, *later, arrivals);
        // Say earlier issues took 5 units too many and 8 are asked for: the shortage is 13. If 5
        // units arrive at 100 and then 8 at 120, 13 units are worth 1460. Less the owed 5 for 500,
        // 8 units for 960 remain, so 120 each instead of about 112. If the arrivals cover no more
        // than the owed units, nothing is taken off, so a price is left.
        if (question.atOwnCost && question.count > Amount() && cost.shortage > question.count)
            if (const StockCost owed = owedBefore(movements, arrivals, rule); owed.count < cost.priced.count)
                cost.priced = {cost.priced.count - owed.count, cost.priced.value - owed.value};
    }
    const StockCost& priced = cost.priced;
    answer.unitCost = priced.count.isZero() ? 0 : priced.value.toDouble() / priced.count.toDouble();
    // Tells a real cost of 0 from a cost that wasn't found; itemCost() replaces only the latter by
    // the stored price.
    answer.isKnown = question.atOwnCost && !priced.count.isZero();
    // Batches are told only along with quoted fields, as this return comes before both.
    if (question.quoted.isEmpty()) return answer;

    QString expiry;
    if (cost.oldestInStock >= 0 &&
        std::ranges::any_of(question.quoted, [&](const QString& field) { return isExpiry(question, field); }))
        expiry = stock->text(stock->movements[size_t(cost.oldestInStock)], expiryDay);
    // A later arrival is taken from `arrivals`, not by its place in `later->movements`, because
    // dropped openings may have shifted the places.
    if (cost.described >= 0)
        answer.quoted = cost.describedLater ? quote(question, *later, arrivals[size_t(cost.described)], expiry)
                                            : quote(question, *stock, stock->movements[size_t(cost.described)], expiry);
    if (question.tellsBatches) answer.batches = batchesOf(*stock, cost.parts);
    return answer;
}

ItemCost latestArrival(const CostQuestion& question) {
    const auto stock = loadMovements(sourceOf(question));
    Movements copy;
    const Movements& movements = keptMovements(question, *stock, copy);
    const int index = latestInput(movements, question.inputs);
    if (index < 0) {
        // Without any arrival up to the day, a later price is looked up only if units are asked
        // for or the stock isn't even. An item with neither costs 0.
        const bool hasMoved =
            !question.count.isZero() ||
            !stockCount(movements, {question.inputs, question.outputs, StockKinds::Both::Cancels}).isZero();
        if (!question.atOwnCost || !hasMoved) return {0};
        return {firstLaterPrice(question, *stock, question.inputs)};
    }
    const Movement& movement = movements[size_t(index)];
    const double price = movement.price.toDouble();
    // Scripts get the rounded price, while the answer keeps the exact one.
    tellScripts(FormatRoundNumber(WithDecimals, price));
    return {.unitCost = price, .quoted = quote(question, *stock, movement)};
}

// Place of the issue among the movements. An issue that isn't stored yet gets the place where sourceOf() would sort it,
// by its day and kind.
size_t placeOf(const CostQuestion& question, const LoadedMovements& stock, const IssueWalk& walk) {
    // `excludedRow` may be set and still be 0: that is the issue without a stored row.
    if (*question.excludedRow != 0) return walk.placeOf(*question.excludedRow);
    const Movements& movements = walk.movements;
    size_t place = movements.size();
    // Steps back over the same day's movements of lower kinds. If the day has kinds 14, 11 and 2,
    // a new issue of kind 10 lands between 11 and 2. Movements of its own kind stay before it.
    for (; place > 0 && movements[place - 1].kind < question.issueKind; --place)
        if (stock.text(movements[place - 1], QStringLiteral("FactorDate")).trimmed() != question.date.trimmed()) break;
    return place;
}

// Carries a moving average through the movements. A single issue at own cost gets the average at
// its place through the shared walk; other questions get the one after the last movement.
ItemCost average(const CostQuestion& question) {
    using Emptied = AverageRule::Emptied;
    const KindList arrivals(question.atOwnCost ? arrivalKinds : KindList(u"14-11-111-113-159-122")),
        returns(question.atOwnCost ? u"10-510-122" : u"10-510");
    const bool withCosts = ResolvePlaceholder(QStringLiteral("[FiTamamInFiFo]")).trimmed() == u"yes";
    const auto source = [&](bool afterDate) {
        MovementSource all = sourceOf(question, afterDate);
        // FiTamam contains the invoice's charges and discount, so they mustn't be worked in a
        // second time.
        if (withCosts) {
            all.priceColumn = QStringLiteral("FiTamam");
            all.netOfInvoice = false;
        }
        all.purchaseKind.clear();
        return all;
    };
    const auto stock = loadMovements(source(false));
    // A function, so that the second query runs only when a price is missing. It refers to locals
    // of this call and mustn't be kept beyond it.
    const auto later = [&] { return cameLater(question, *stock, source(true)); };
    const auto ofCard = [&] { return amountOrZero(storedPrice(question.item)); };
    const AverageRule rule = withCosts ? AverageRule{.arrivals = arrivals,
                                                     .others = {returns, {}},
                                                     .restLeaves = true,
                                                     .byPrice = true,
                                                     .emptied = Emptied::Sets,
                                                     .unbought = ofCard}
                                       : AverageRule{.arrivals = arrivals,
                                                     .others = {question.inputs, question.outputs},
                                                     .nearlyNothing = Amount(0.0001),
                                                     .emptied = Emptied::KeepsOrSets,
                                                     .unbought = ofCard};
    if (question.atOwnCost && question.excludedRow && !question.count.isZero()) {
        // Goods that come in leave with a negative count: a surplus of 5 units is passed on as -5.
        const Amount leaving = question.inputs.contains(question.issueKind) ? -question.count : question.count;
        IssueWalk& walk = walkOf(question, *stock);
        walk.goTo(placeOf(question, *stock, walk), [&](const Movement& earlier) { walk.average.move(earlier, rule); });
        return {averageOfIssue(walk.movements, rule, leaving, walk.place, walk.average, later).toDouble()};
    }
    Movements copy;
    const Movements& movements = keptMovements(question, *stock, copy);
    AverageCost cost = movingAverage(movements, rule);
    // Two cases need a later price: issues took more than there was, or units are in stock though
    // nothing has priced them.
    const bool isOwed = cost.stock.count < Amount(), isFound = !cost.isPriced && !cost.stock.count.isZero();
    // Later arrivals are moved in one by one until the average is no longer 0; those after that
    // are passed over, or they would change the cost once found.
    if (question.atOwnCost && cost.average.isZero() && (isOwed || isFound))
        for (const Movement& arrival : later())
            if (cost.average.isZero() && arrivals.contains(arrival.kind)) cost.move(arrival, rule);
    // Units that even later arrivals haven't priced take the stored price, or 0 if there is none.
    if (question.atOwnCost && !cost.isPriced && cost.stock.count > Amount()) cost.average = ofCard();
    if (!withCosts) return {(question.atOwnCost ? cost.average : shownAmount(cost.average)).toDouble()};
    return {cost.stock.count.isZero() ? 0 : shownAmount(cost.average).toDouble()};
}

// Rounding is part of the rule here, through `shown`, so the result isn't rounded again at the
// end.
ItemCost averageShown(const CostQuestion& question) {
    const auto stock = loadMovements(sourceOf(question));
    const AverageRule rule{
        .arrivals = question.inputs, .others = {{}, question.outputs}, .arrivalsLeave = true, .shown = shownAmount};
    const AverageCost cost = movingAverage(stock->movements, rule);
    return {cost.stock.count.isZero() ? 0 : cost.average.toDouble()};
}

ItemCost newestArrivals(const CostQuestion& question) {
    const auto stock = loadMovements(sourceOf(question));
    Amount onHand;
    for (const Movement& movement : stock->movements)
        if (movement.row != question.excludedRow) onHand += movement.signedCount;
    StockCost newest = newestInputs(stock->movements, question.inputs, onHand);
    // The open row joins before the division: 10 units worth 460 and an open row of 2 worth 140
    // give 600 / 12 = 50, not 46.
    newest.value += question.openRow.value;
    newest.count += question.openRow.count;
    return {shownAmount(newest.unitCost()).toDouble()};
}

// Keeps an empty price apart from a price of 0, which is a cost like others.
std::optional<double> storedPriceOf(const QString& item) {
    const QString price = storedPrice(item);
    return price.isEmpty() ? std::nullopt : std::optional(CleanTextToReal(price));
}

ItemCost calculate(const CostQuestion& question) {
    // There is no default branch, so the compiler can warn if a method is added to the rule but
    // not here.
    switch (question.rule.method) {
        case CostRule::Nothing:
            break;
        case CostRule::Fifo:
            return fifo(question);
        case CostRule::LatestArrival:
            return latestArrival(question);
        case CostRule::Average:
            return average(question);
        case CostRule::AverageShown:
            return averageShown(question);
        case CostRule::NewestArrivals:
            return newestArrivals(question);
        case CostRule::StoredPrice:
            return {storedPriceOf(question.item)};
    }
    return {};
}

}  // namespace

ItemCost itemCost(const CostQuestion& question) {
    // Clears what an earlier question left. After that, latestArrival() may set its price and Fifo
    // sets the age below; other methods leave the 0.
    tellScripts(QStringLiteral("0"));
    ItemCost answer = calculate(question);
    // Only a cost of exactly 0 falls back. An empty `unitCost` doesn't equal 0 and stays empty.
    if (question.rule.fallsBack && answer.unitCost == 0 && !answer.isKnown)
        answer.unitCost = storedPriceOf(question.item).value_or(0);
    if (question.rule.method == CostRule::Fifo) tellScripts(FormatRoundNumber(WithDecimals, answer.ageInDays));
    return answer;
}

// Counts up to the question's date under the same conditions as the costing. A total that came
// with the load goes first; otherwise inputs less outputs are summed from the rows. KhabKalaVar
// stays as it was.
Amount countInStock(const CostQuestion& question) {
    const auto loaded = loadMovements(sourceOf(question));
    return loaded->stock.value_or(
        stockCount(loaded->movements, {question.inputs, question.outputs, StockKinds::Both::Cancels}));
}

Amount shownAmount(Amount value) {
    // Goes through the formatted text, so that the value equals what is displayed with the
    // decimals in use, not just something close to it.
    return amountOrZero(FormatRoundNumber(WithDecimals, value.toDouble()));
}
