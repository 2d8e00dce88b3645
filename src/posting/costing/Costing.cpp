#include "posting/costing/Costing.h"

#include <QStringView>

#include <algorithm>
#include <utility>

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

bool KindList::meets(const KindList& other) const {
    return std::ranges::any_of(m_kinds, [&](int kind) { return other.contains(kind); });
}

namespace {

// The movement with which the present stock begins, and how much of it is still there.
struct StartBatch {
    int movement = -1;
    Amount inStock;
};

// The stock may exceed all batches, by returns of last year's sales for one: the oldest batch is then there whole.
StartBatch startBatch(const Movements& movements, const KindList& batches, Amount onHand) {
    if (onHand <= Amount()) return {int(movements.size()) - 1, Amount()};
    StartBatch start{0, Amount()};
    Amount toCover = onHand;
    for (int index = int(movements.size()) - 1; index >= 0 && toCover > Amount(); --index) {
        const Movement& movement = movements[size_t(index)];
        if (!batches.contains(movement.kind)) continue;
        start = {index, std::min(toCover, movement.count)};
        toCover -= movement.count;
    }
    return start;
}

// Takes what a batch can give of `open` units and adds it to the answer.
void take(FifoCost& result, std::vector<PricedPart>& parts, int movement, Amount available, Amount ageWeight,
          Amount& open) {
    const Amount taken = std::min(open, available), price = result.lastPrice.value_or(Amount());
    result.cost += taken * price;
    if (result.lastPrice) result.units += taken;
    open -= taken;
    parts.push_back({movement, taken, price, ageWeight});
}

}  // namespace

void settleNegativeBatches(Movements& movements, const KindList& batches) {
    for (size_t index = 0; index < movements.size(); ++index) {
        if (!batches.contains(movements[index].kind) || movements[index].count >= Amount()) continue;
        Amount owed = -std::exchange(movements[index].count, Amount());
        for (size_t earlier = index; earlier-- > 0 && owed > Amount();) {
            if (!batches.contains(movements[earlier].kind)) continue;
            const Amount taken = std::min(owed, movements[earlier].count);
            movements[earlier].count -= taken;
            owed -= taken;
        }
    }
}

FifoCost fifoCost(const Movements& stored, const CostRules& rules, Amount count) {
    FifoCost result;
    Amount onHand;
    bool excludedMet = false, hasNegativeBatch = false;
    for (size_t i = 0; i < stored.size(); ++i) {
        const Movement& movement = stored[i];
        hasNegativeBatch |= movement.count < Amount() && rules.batches.contains(movement.kind);
        if (rules.excludedRow != 0 && movement.row == rules.excludedRow) {
            excludedMet = true;
            continue;
        }
        if (rules.inputs.contains(movement.kind)) {
            onHand += movement.count;
            result.described = int(i);
        }
        if (!excludedMet && rules.outputs.contains(movement.kind)) onHand -= movement.count;
    }
    if (count > onHand) result.shortage = count - onHand;
    Amount open = std::min(count, onHand);

    Movements settled;
    if (hasNegativeBatch) settleNegativeBatches(settled = stored, rules.batches);
    const Movements& movements = hasNegativeBatch ? settled : stored;
    const StartBatch start = startBatch(movements, rules.batches, onHand);
    result.oldestInStock = start.movement;
    if (start.movement < 0) return result;

    if (const int newest = latestInput(movements, rules.batches); newest >= 0)
        result.lastPrice = movements[size_t(newest)].price;  // also where nothing of it is in stock
    size_t next = size_t(start.movement);
    if (open > Amount()) {
        const Movement& movement = movements[next];
        if (result.lastPrice) result.lastPrice = movement.price;
        take(result, result.parts, start.movement, start.inStock, movement.count, open);
        result.described = start.movement;
        ++next;
    }
    for (; next < movements.size() && open > Amount(); ++next) {
        const Movement& movement = movements[next];
        if (!rules.batches.contains(movement.kind)) continue;
        result.lastPrice = movement.price;
        take(result, result.parts, int(next), movement.count, open, open);
        if (!result.tookNewerBatches || open.isZero()) result.described = int(next);
        result.tookNewerBatches = true;
    }
    return result;
}

void priceShortage(FifoCost& result, const Movements& later, const CostRules& rules) {
    const bool purchasesComeIn = rules.inputs.meets(rules.batches);  // else material is handed out at their price
    Amount open = result.shortage;
    for (size_t i = 0; i < later.size() && open > Amount(); ++i) {
        const Movement& movement = later[i];
        const bool isBatch = rules.batches.contains(movement.kind);
        if (isBatch) result.lastPrice = movement.price;
        // Returned goods bring no cost, and those from another store were there before.
        if (!rules.inputs.contains(movement.kind) || (purchasesComeIn && !isBatch)) continue;
        take(result, result.later, int(i), movement.count, movement.count, open);
        if (result.later.size() == 1 && !result.tookNewerBatches) {
            result.described = int(i);
            result.describedLater = true;
        }
    }
}

namespace {

struct Stock {
    Amount value, count;
    bool priced = false;  // what moves before the first arrival has no cost yet

    void arrive(Amount total, Amount units) {
        if (!units.isZero()) {
            if (count < Amount() || (!priced && count > Amount())) value = count * (total / units);
            priced = true;
        }
        value += total;
        count += units;
    }
    void move(Amount units, Amount unitCost) {
        value += units * unitCost;
        count += units;
    }
};

}  // namespace

int latestInput(const Movements& movements, const KindList& inputs) {
    for (int i = int(movements.size()) - 1; i >= 0; --i)
        if (inputs.contains(movements[size_t(i)].kind)) return i;
    return -1;
}

Amount movingAverage(const Movements& movements, const AverageRules& rules) {
    const Amount nearlyNothing = Amount(0.0001);
    Stock stock;
    Amount unitCost;
    for (const Movement& movement : movements) {
        if (rules.pricing.contains(movement.kind)) {
            if (!stock.priced) unitCost = movement.total / movement.count;
            stock.arrive(movement.total, movement.count);
            if (stock.count < nearlyNothing && stock.count > -nearlyNothing)
                stock.value = stock.count = {};
            else
                unitCost = stock.value / stock.count;
        } else if (rules.inputs.contains(movement.kind)) {
            stock.move(movement.count, unitCost);
        } else if (rules.outputs.contains(movement.kind)) {
            stock.move(-movement.count, unitCost);
        }
    }
    return unitCost;
}

Amount movingAverageWithCosts(const Movements& movements, const AverageRules& rules) {
    Stock stock;
    Amount unitCost;
    for (const Movement& movement : movements) {
        if (rules.pricing.contains(movement.kind)) {
            stock.arrive(movement.price * movement.count, movement.count);
            unitCost = stock.count.isZero() ? movement.price : stock.value / stock.count;
        } else {
            stock.move(rules.returns.contains(movement.kind) ? movement.count : -movement.count, unitCost);
        }
    }
    return stock.count.isZero() ? Amount() : unitCost;
}

Amount movingAverageShown(const Movements& movements, const AverageRules& rules,
                          const std::function<Amount(Amount)>& shown) {
    Stock stock;
    Amount unitCost;
    for (const Movement& movement : movements) {
        if (rules.inputs.contains(movement.kind)) {
            stock.arrive(movement.total, movement.count);
            if (!stock.count.isZero()) unitCost = shown(stock.value / stock.count);
        }
        if (rules.outputs.contains(movement.kind)) {
            stock.move(-movement.count, unitCost);
            if (!stock.count.isZero()) unitCost = shown(stock.value / stock.count);
        }
    }
    return shown(stock.value / stock.count);
}

NewestInputs newestInputs(const Movements& movements, const KindList& inputs, int excludedRow) {
    Amount stock;
    for (const Movement& movement : movements)
        if (excludedRow == 0 || movement.row != excludedRow) stock += movement.signedCount;
    NewestInputs result;
    for (size_t i = movements.size(); i-- > 0 && result.count < stock;) {
        const Movement& movement = movements[i];
        if (!inputs.contains(movement.kind)) continue;
        result.value += movement.total;
        result.count += movement.count;
    }
    return result;
}

Amount stockCount(const Movements& movements, const KindList& inputs, const KindList& outputs) {
    Amount count;
    for (const Movement& movement : movements) {
        if (inputs.contains(movement.kind)) count += movement.count;
        if (outputs.contains(movement.kind)) count -= movement.count;
    }
    return count;
}
