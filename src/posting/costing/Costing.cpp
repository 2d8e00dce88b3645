/*
 * Works out stock counts and unit costs of one item from its movements, which must be sorted by
 * date. fifoCost() sums the stock, walks back from the newest batch to the oldest one still in
 * stock, and from there takes units forwards; priceShortage() then continues on the same result
 * with other movements. AverageCost carries value and count along the movements, and
 * averageOfIssue() runs two copies of it, one with the issue and one without. takeBackPurchases(),
 * priceReceipts() and settleNegativeBatches() rewrite the movements in place, so they only affect
 * costs that are worked out afterwards.
 */
#include "posting/costing/Costing.h"

#include "catalog/DocumentKinds.h"
#include "toolkit/values/AmountRules.h"

#include <QList>
#include <QStringView>

#include <algorithm>
#include <utility>

// Parts that are no numbers are skipped, so an empty text gives an empty list.
KindList::KindList(QStringView joinedByDashes) {
    for (const QStringView part : joinedByDashes.split(u'-')) {
        bool isNumber = false;
        const int kind = part.toInt(&isNumber);
        if (isNumber) m_kinds.push_back(kind);
    }
}

bool KindList::contains(int kind) const {
    return std::find(m_kinds.begin(), m_kinds.end(), kind) != m_kinds.end();
}

QString KindList::codes() const {
    QStringList codes;
    for (const int kind : m_kinds) codes << QString::number(kind);
    return codes.join(u',');
}

bool KindList::meets(const KindList& other) const {
    return std::ranges::any_of(m_kinds, [&](int kind) { return other.contains(kind); });
}

// Gives 1, -1 or 0. A kind in neither list doesn't move the stock, and `both` decides for a kind
// in both lists.
int StockKinds::sign(int kind) const {
    const bool comes = in.contains(kind), leaves = out.contains(kind);
    if (comes && leaves) return both == Both::Cancels ? 0 : both == Both::Leaves ? -1 : 1;
    return int(comes) - int(leaves);
}

// `count` keeps its own sign, so a count below 0 of a kind that leaves raises the stock.
Amount StockKinds::signedCount(int kind, Amount count) const {
    const int direction = sign(kind);
    return direction > 0 ? count : direction < 0 ? -count : Amount();
}

Amount stockCount(const Movements& movements, const StockKinds& kinds) {
    Amount count;
    for (const Movement& movement : movements) count += kinds.signedCount(movement.kind, movement.count);
    return count;
}

namespace {

// Finds the purchase from which a return takes units: the named one (3), else one with the same
// billed price (2), else one with the same price (1), else any (0). Null if no purchase up to the
// day of the return has units left.
Movement* ownPurchase(const std::vector<Movement*>& bought, const Movement& back) {
    Movement* own = nullptr;
    for (int best = 0; Movement * purchase : bought) {
        // Since used-up purchases are skipped, the loop in takeBackPurchases() gets another one
        // with each call and comes to an end.
        if (purchase->day > back.day || purchase->count <= Amount()) continue;
        const bool isNamed = back.purchase != 0 && purchase->document == back.purchase &&
                             purchase->kind == purchaseKind && purchase->year == back.year;
        const int fit = isNamed ? 3 : purchase->billed == back.billed ? 2 : int(purchase->price == back.price);
        // Among equal fits the later purchase wins: with fits 2, 0, 2 the third one is chosen.
        if (own && fit < best) continue;
        own = purchase;
        best = fit;
    }
    return own;
}

}  // namespace

void takeBackPurchases(Movements& movements, const StockKinds& kinds) {
    static const KindList boughtKinds(u"11-14-111-159");
    // Units are struck from the return and the purchase alike. If only one of the two kinds moved
    // the stock, that would change the stock count.
    if (!kinds.out.contains(purchaseReturnKind) || !kinds.in.contains(purchaseKind)) return;
    // Points into `movements`, which must not grow or shrink while these pointers are used.
    std::vector<Movement*> bought;
    for (Movement& movement : movements)
        if (boughtKinds.contains(movement.kind) && kinds.in.contains(movement.kind)) bought.push_back(&movement);
    for (Movement& back : movements) {
        if (back.kind != purchaseReturnKind) continue;
        // A return may use up several purchases: of 5 units, 3 come out of a purchase of 3, and
        // the other 2 leave 8 of a purchase of 10. Units that no purchase covers stay in the
        // return.
        while (back.count > Amount()) {
            Movement* purchase = ownPurchase(bought, back);
            if (!purchase) break;
            const Amount rest = std::max(purchase->count - back.count, Amount());
            back.count -= purchase->count - rest;
            // The total shrinks in proportion and needs the old count, so it is set first: 100 for
            // 10 units becomes 80 for 8. ownPurchase() only gives purchases above 0 units, so the
            // divisor isn't 0.
            purchase->total = purchase->total * rest / purchase->count;
            purchase->count = rest;
        }
    }
}

// Changes the kind itself, so every later test of the kind sees a purchase. Receipts without a
// price keep their kind, and arrivals of 0 units don't prevent the change.
void priceReceipts(Movements& movements) {
    if (std::ranges::any_of(movements,
                            [](const Movement& m) { return arrivalKinds.contains(m.kind) && !m.count.isZero(); }))
        return;
    for (Movement& movement : movements)
        if (movement.kind == stockReceiptKind && !movement.price.isZero()) movement.kind = purchaseKind;
}

namespace {

// Oldest batch in stock, and how many of its units are left. If no batch is in stock, `inStock` is 0, and `movement` is
// a movement of any kind, or -1 if there are no movements.
struct StartBatch {
    int movement = -1;
    Amount inStock;
};

// There may be more units in stock than all batches have brought, for example since last year's customers have returned
// some. Then the whole oldest batch is in stock.
StartBatch startBatch(const Movements& movements, const KindList& batches, Amount onHand) {
    // Without stock the last movement stands in, whatever its kind. If there are no movements,
    // this gives -1, at which fifoCost() stops.
    if (onHand <= Amount() || movements.empty()) return {int(movements.size()) - 1, Amount()};
    StartBatch start{0, Amount()};
    Amount toCover = onHand;
    // Walks back until the batches cover the stock. With 12 units on hand and batches of 10, 5 and
    // 8, the 8 leave 4 to cover, so the batch of 5 is the oldest in stock, with 4 units left.
    for (int index = int(movements.size()) - 1; index >= 0 && toCover > Amount(); --index) {
        const Movement& movement = movements[size_t(index)];
        if (!batches.contains(movement.kind)) continue;
        start = {index, std::min(toCover, movement.count)};
        toCover -= movement.count;
    }
    return start;
}

// Units in stock that no batch has brought, at the price of the oldest batch.
StockCost foundBefore(const Movements& movements, const KindList& batches, Amount onHand) {
    // With 12 units on hand and batches of 4 and 5, 3 units are left over, at the price of the
    // batch of 4.
    std::optional<Amount> price;
    for (const Movement& movement : movements) {
        if (!batches.contains(movement.kind) || movement.count.isZero()) continue;
        if (!price) price = movement.price;
        onHand -= movement.count;
    }
    if (!price || onHand <= Amount()) return {};
    return {onHand, onHand * *price};
}

// Takes `open` units from a batch that has `available` ones, and adds them to `result` at the price in
// `result.lastPrice`. `open` keeps the units that the batch lacks.
void take(FifoCost& result, std::vector<PricedPart>& parts, int movement, Amount available, Amount ageWeight,
          Amount& open) {
    const Amount taken = std::min(open, available), price = result.lastPrice.value_or(Amount());
    result.priced.value += taken * price;
    // Units without a known price are listed in `parts` but not counted here, since they would
    // pull the unit cost down.
    if (result.lastPrice) result.priced.count += taken;
    open -= taken;
    parts.push_back({movement, taken, price, ageWeight});
}

}  // namespace

void settleNegativeBatches(Movements& movements, const KindList& batches) {
    for (size_t index = 0; index < movements.size(); ++index) {
        if (!batches.contains(movements[index].kind) || movements[index].count >= Amount()) continue;
        // The batch is set to 0 at once, and `owed` holds what other batches must give.
        Amount owed = -std::exchange(movements[index].count, Amount());
        const auto takeFrom = [&](Movement& batch) {
            if (!batches.contains(batch.kind) || batch.count <= Amount()) return;
            const Amount taken = std::min(owed, batch.count);
            batch.count -= taken;
            owed -= taken;
        };
        // The nearest earlier batch gives first: 4, 3, -5 becomes 2, 0, 0. The decrement inside
        // the test keeps the unsigned index from going below 0.
        for (size_t earlier = index; earlier-- > 0 && owed > Amount();) takeFrom(movements[earlier]);
        // What is still owed after this loop is dropped.
        for (size_t later = index + 1; later < movements.size() && owed > Amount(); ++later)
            if (movements[later].kind == movements[index].kind) takeFrom(movements[later]);
    }
}

FifoCost fifoCost(const Movements& stored, const FifoRule& rule, Amount count) {
    FifoCost result;
    Amount onHand;
    bool excludedMet = false, hasNegativeBatch = false;
    for (size_t i = 0; i < stored.size(); ++i) {
        const Movement& movement = stored[i];
        // Stands before the test for the excluded row, so that a negative batch is noticed in any
        // row.
        hasNegativeBatch |= movement.count < Amount() && rule.batches.contains(movement.kind);
        if (movement.row == rule.excludedRow) {
            excludedMet = true;
            continue;
        }
        // Two separate tests: a kind in both lists adds its units here and takes them off again
        // below.
        if (rule.inputs.contains(movement.kind)) {
            onHand += movement.count;
            result.described = int(i);
        }
        // From the excluded row on, arrivals still count but issues don't: 10 in, the excluded
        // issue, 5 in and 3 out make 15 on hand.
        if (!excludedMet && rule.outputs.contains(movement.kind)) onHand -= movement.count;
    }
    if (rule.onHand) onHand = *rule.onHand;
    if (count > onHand) result.shortage = count - onHand;
    // Below 0 if the stock is, and then nothing is taken below. An issue of 5 at a stock of -2 has
    // a shortage of 7, as the 2 units owed before are covered first.
    Amount open = std::min(count, onHand);

    Movements settled;
    // Copies the movements only if a batch must be settled. Settling changes counts but no places,
    // so the indexes in the result also fit the caller's movements.
    if (hasNegativeBatch) settleNegativeBatches(settled = stored, rule.batches);
    const Movements& movements = hasNegativeBatch ? settled : stored;
    const StartBatch start = startBatch(movements, rule.batches, onHand);
    result.oldestInStock = start.movement;
    if (start.movement < 0) return result;

    // A price is set here as soon as there is any batch, so an empty `lastPrice` means below that
    // there is none.
    if (const int newest = latestInput(movements, rule.batches); newest >= 0)
        result.lastPrice = movements[size_t(newest)].price;  // replaced by the price of each batch that gives units
    if (const StockCost found =
            rule.pricesFound && open > Amount() ? foundBefore(movements, rule.batches, onHand) : StockCost();
        found.count > Amount()) {
        // Found units have no movement, so they raise `priced` without an entry in `parts`.
        const Amount taken = std::min(open, found.count);
        result.priced = {taken, taken * found.unitCost()};
        open -= taken;
    }
    size_t next = size_t(start.movement);
    if (open > Amount()) {
        const Movement& movement = movements[next];
        // If there is no batch at all, `start` points to a movement of some other kind, whose
        // price must not be used.
        if (result.lastPrice) result.lastPrice = movement.price;
        take(result, result.parts, start.movement, start.inStock, movement.count, open);
        result.described = start.movement;
        ++next;
    }
    for (; next < movements.size() && open > Amount(); ++next) {
        const Movement& movement = movements[next];
        if (!rule.batches.contains(movement.kind)) continue;
        result.lastPrice = movement.price;
        take(result, result.parts, int(next), movement.count, open, open);
        // Quotes the batch that gave the last unit. If the units run out before that, the first
        // newer batch stays quoted.
        if (!result.tookNewerBatches || open.isZero()) result.described = int(next);
        result.tookNewerBatches = true;
    }
    return result;
}

// Continues a result of fifoCost(), which must have been worked out with the same kinds.
// `shortage` itself stays as it was, and units that `others` can't cover get no price.
void priceShortage(FifoCost& result, const Movements& others, const FifoRule& rule) {
    // False: no kind in `inputs` carries a cost, so goods come in at the price of the last batch.
    const bool batchesComeIn = rule.inputs.meets(rule.batches);
    Amount open = result.shortage;
    for (size_t i = 0; i < others.size() && open > Amount(); ++i) {
        const Movement& movement = others[i];
        const bool isBatch = rule.batches.contains(movement.kind);
        // Followed even if the batch gives no units, since goods without a cost of their own take
        // the price of the batch before them.
        if (isBatch) result.lastPrice = movement.price;
        // If `batchesComeIn`, only batches settle a shortage: other goods that come in, such as returned ones, carry no
        // cost.
        if (!rule.inputs.contains(movement.kind) || (batchesComeIn && !isBatch)) continue;
        take(result, result.later, int(i), movement.count, movement.count, open);
        // Only the first arrival is quoted, and only if fifoCost() hasn't already quoted a newer
        // batch.
        if (result.later.size() == 1 && !result.tookNewerBatches) {
            result.described = int(i);
            result.describedLater = true;
        }
    }
}

int latestInput(const Movements& movements, const KindList& inputs) {
    int empty = -1;
    for (int i = int(movements.size()) - 1; i >= 0; --i) {
        if (!inputs.contains(movements[size_t(i)].kind)) continue;
        if (!movements[size_t(i)].count.isZero()) return i;
        // The walk goes backwards, so the maximum keeps the newest movement without units, as a
        // fallback.
        empty = std::max(empty, i);
    }
    return empty;
}

namespace {

Amount worth(const Movement& arrival, bool byPrice) {
    return byPrice ? arrival.price * arrival.count : arrival.total;
}

// Adds an arrival to the stock and sets the new average. `isFirst` must tell the state before this
// arrival.
void arrive(AverageCost& cost, const Movement& arrival, const AverageRule& rule, bool isFirst) {
    using Corrects = AverageRule::Corrects;
    using Emptied = AverageRule::Emptied;
    StockCost& stock = cost.stock;
    const Amount total = worth(arrival, rule.byPrice), price = rule.byPrice ? arrival.price : total / arrival.count;
    const bool isWrong = rule.corrects == Corrects::Always ? isFirst || stock.count < Amount() : cost.average.isZero();
    // Values units that left too early at the arrival's price. With -3 units worth -30 and 10
    // arriving at 12, the value becomes -36 + 120 = 84 for 7 units, thus 12 each; without this
    // line it would be 90 for 7.
    if (isWrong && rule.corrects != Corrects::Never && !arrival.count.isZero()) stock.value = stock.count * price;
    stock.value += total;
    stock.count += arrival.count;
    if (!stock.count.isZero() && magnitude(stock.count) >= rule.nearlyNothing) {
        cost.average = rule.shown ? rule.shown(stock.unitCost()) : stock.unitCost();
        return;
    }
    // A remainder below `nearlyNothing` is dropped from the count. Its value goes, too, unless the
    // rule never corrects values; then it passes to the next arrival.
    stock = {{}, rule.corrects == Corrects::Never ? stock.value : Amount()};
    if (rule.emptied == Emptied::Forgets)
        cost.average = {};
    else if (rule.emptied == Emptied::Sets || (rule.emptied == Emptied::KeepsOrSets && isFirst))
        cost.average = price;
}

}  // namespace

void AverageCost::move(const Movement& movement, const AverageRule& rule) {
    if (rule.arrivals.contains(movement.kind)) {
        // isPriced is raised only after this call, so arrive() can tell the first arrival. An
        // arrival of 0 units doesn't count as one.
        arrive(*this, movement, rule, !isPriced);
        isPriced |= !movement.count.isZero();
        if (!rule.arrivalsLeave) return;
    }
    const bool isRest = rule.restLeaves && !rule.others.in.contains(movement.kind);
    const int direction = isRest ? -1 : rule.others.sign(movement.kind);
    if (direction == 0) return;
    if (direction < 0 && rule.initial && average.isZero()) average = rule.initial(movement);
    add(direction < 0 ? -movement.count : movement.count);
    // With a rounded average, value and count drift apart, so it is worked out anew. 10 units
    // worth 104 are shown at 10; after 9 have left at 10, the last one is worth 14.
    if (rule.shown && !stock.count.isZero()) average = rule.shown(stock.unitCost());
}

void AverageCost::add(Amount count) {
    stock.value += count * average;
    stock.count += count;
}

AverageCost movingAverage(const Movements& movements, const AverageRule& rule) {
    AverageCost cost;
    for (const Movement& movement : movements) cost.move(movement, rule);
    return cost;
}

// Unit cost of an issue: the stock's value without the issue, less its value with the issue, divided by `count`. Both
// values include the arrivals that cover units which had left before they came.
Amount averageOfIssue(const Movements& movements, const AverageRule& rule, Amount count, size_t place,
                      AverageCost without, const std::function<Movements()>& later) {
    // Example with a stock of 2 at 10 and an issue of 5: `with` falls to -3 units worth -30. When
    // 10 units arrive at 12, `without` is worth 140 and `with` -36 + 120 = 84, so the issue costs
    // 56 / 5 = 11.2 a unit: 2 at 10 and 3 at 12.
    AverageCost with = without;
    with.add(-count);
    // Both copies go through the same movements, so isPriced is the same in both and one test is
    // enough.
    const auto isOpen = [&] { return std::min(with.stock.count, without.stock.count) < Amount() || !with.isPriced; };
    const auto settle = [&](auto next, auto end, const KindList& returns) {
        for (; next != end && isOpen(); ++next) {
            // Issues after the place are passed over, since they must not change the cost of this
            // one.
            if (!rule.arrivals.contains(next->kind) && !returns.contains(next->kind)) continue;
            without.move(*next, rule);
            with.move(*next, rule);
        }
    };
    // Goods of a kind in `others.in`, such as returned ones, cover a shortage, too, but at the average price.
    settle(movements.begin() + std::ptrdiff_t(place), movements.end(), rule.others.in);
    if (isOpen()) {
        const Movements came = later();
        settle(came.begin(), came.end(), {});
    }
    // Only units that were in stock get this price: with 2 in stock, 5 issued and a price of 10,
    // the unit cost is 2 * 10 / 5 = 4.
    if (!with.isPriced && rule.unbought)
        return (std::max(without.stock.count, Amount()) - std::max(with.stock.count, Amount())) * rule.unbought() /
               count;
    // `count` must not be 0. If it is below 0, the difference is, too, so the cost keeps its sign.
    return (without.stock.value - with.stock.value) / count;
}

StockCost newestInputs(const Movements& movements, const KindList& inputs, Amount stock, const NewestRule& rule) {
    StockCost newest;
    for (size_t i = movements.size(); i-- > 0;) {
        // An empty stock counts as covered from the start, so without this exception the latest
        // arrival wouldn't be looked at.
        const bool isUnasked = rule.startsUnasked && i + 1 == movements.size();
        if (newest.count >= stock && !isUnasked) break;
        if (!inputs.contains(movements[i].kind)) continue;
        // The arrival counts whole even if the stock needs less: for a stock of 12, arrivals of 8
        // and 5 give 13 units and their value.
        newest.value += worth(movements[i], rule.byPrice);
        newest.count += movements[i].count;
    }
    return newest;
}

void takeOldest(OpenLots& lots, Amount count, const std::function<void(OpenLot&, Amount)>& tell) {
    while (!lots.empty()) {
        OpenLot& lot = lots.front();
        // Taking 5 from lots of 3 and 4 calls `tell` with 3 and then 2, and leaves a lot of 2.
        const Amount taken = std::min(lot.count, count);
        lot.count -= taken;
        count -= taken;
        // `tell` sees the lot already reduced but still in the list. It must not remove lots, as
        // `lot` is used again below.
        tell(lot, taken);
        if (lot.count.isZero()) lots.pop_front();
        if (count.isZero()) return;
    }
}
