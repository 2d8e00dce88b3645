// Random histories of one item, changed after the fact, against plain calculations that look at every single unit.
#include "posting/costing/Costing.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <random>

namespace {

enum Kind { Sale = 9, SaleReturn = 10, Purchase = 11, Opening = 14 };

// A returned sale, kind 10, is an input but no batch: it raises the stock without bringing a
// price.
const KindList inputs(u"10-11-14"), outputs(u"9-12"), batches(u"14-11-111-113-159");

Movement movement(int kind, int count, double price) {
    Movement result;
    result.kind = kind;
    result.count = Amount(count);
    result.price = Amount(price);
    result.total = result.count * result.price;
    result.signedCount = outputs.contains(kind) ? -result.count : result.count;
    return result;
}

int units(const Movement& m) {
    return int(m.count.toDouble());
}

// Can be negative, since History sells without looking at the stock.
int onHand(const Movements& history) {
    int count = 0;
    for (const Movement& m : history) count += (outputs.contains(m.kind) ? -1 : 1) * units(m);
    return count;
}

// The price of every unit that ever arrived, in order; the stock is the last of them.
std::vector<double> unitPrices(const Movements& history) {
    std::vector<double> prices;
    for (const Movement& m : history)
        if (batches.contains(m.kind)) prices.insert(prices.end(), size_t(units(m)), m.price.toDouble());
    return prices;
}

double plainFifo(const Movements& history, const Movements& later, int count) {
    const std::vector<double> prices = unitPrices(history), afterwards = unitPrices(later);
    const int stock = onHand(history);
    // Needs a stock no larger than the number of units that arrived, or the range would start
    // before the first price. History keeps to this by taking back no more than it sold.
    const std::vector<double> open(prices.end() - std::max(stock, 0), prices.end());
    double cost = 0;
    int priced = 0;
    for (int i = 0; i < std::min(count, stock); ++i, ++priced) cost += open[size_t(i)];
    // A debt is priced along with the request: with a stock of -3 and a count of 5, eight later
    // units are wanted. If fewer arrive, the mean covers just those found.
    for (int i = 0; i < std::min(count - stock, int(afterwards.size())); ++i, ++priced) cost += afterwards[size_t(i)];
    return priced == 0 ? 0 : cost / priced;
}

// An arrival is averaged with what is there, and sets the price where nothing with a price is.
enum class Settling { KeepsAverage, SetsAverage };  // of an arrival that brings the stock up to 0 exactly

double plainAverage(const Movements& history, Settling settling) {
    double average = 0;
    int count = 0;
    for (const Movement& m : history) {
        const bool keeps = settling == Settling::KeepsAverage && average != 0 && count + units(m) == 0;
        if (batches.contains(m.kind) && !keeps) {
            // An average of 0 stands for no price yet; the prices in these histories are above 0.
            // With 20 at 7.25 on hand, an arrival of 10 at 10 gives (145 + 100) / 30, about 8.17.
            // With a stock of -5 the arrival counts alone and the average becomes 10.
            const int priced = average == 0 ? 0 : std::max(count, 0);
            average = (priced * average + m.total.toDouble()) / (priced + units(m));
        }
        count += int(m.signedCount.toDouble());
    }
    return average;
}

// Buys, sells, takes back what was sold, and now and then changes the past.
class History {
public:
    explicit History(unsigned seed, Movement first = movement(Opening, 20, 7.25))
        : m_random(seed), m_movements{first} {}

    void step() {
        const int what = pick(1, 10);
        if (what <= 4) {
            // Quarters, like the eighths below, are exact in a double, so both calculations start
            // from the same prices.
            add(movement(Purchase, pick(1, 30), pick(1, 4000) / 4.0), m_movements.size());
        } else if (what <= 7) {
            add(movement(Sale, pick(1, 25), 0), m_movements.size());
            m_sold += units(m_movements.back());
        } else if (what == 8 && m_sold > 0) {
            const int back = pick(1, std::min(m_sold, 10));
            add(movement(SaleReturn, back, 0), m_movements.size());
            m_sold -= back;
        } else if (what == 9) {
            // Place 1 is the earliest, so the first movement stays first; the largest place is the
            // end of the list.
            add(movement(Purchase, pick(1, 30), pick(1, 4000) / 4.0), size_t(pick(1, int(m_movements.size()))));
        } else {
            // Also reached by an 8 while there is nothing to take back. A batch gets a new price
            // but keeps its count, so the stock doesn't change; other kinds are left alone.
            Movement& corrected = m_movements[size_t(pick(0, int(m_movements.size()) - 1))];
            if (batches.contains(corrected.kind))
                corrected = movement(corrected.kind, units(corrected), pick(1, 999) / 8.0);
        }
    }

    const Movements& movements() const { return m_movements; }
    int pick(int from, int to) { return std::uniform_int_distribution<>(from, to)(m_random); }

private:
    void add(Movement added, size_t place) { m_movements.insert(m_movements.begin() + std::ptrdiff_t(place), added); }

    std::mt19937 m_random;
    Movements m_movements;
    // Units sold by step() and not yet taken back.
    int m_sold = 0;
};

}  // namespace

TEST(Costing, FirstInFirstOutAgreesUnitByUnit) {
    const FifoRule rule{batches, inputs, outputs};
    const Movements later{movement(Purchase, 8, 3.5), movement(Sale, 2, 0), movement(Purchase, 50, 4.75)};
    for (unsigned seed = 1; seed <= 200; ++seed) {
        History history(seed);
        for (int step = 0; step < 60; ++step) {
            history.step();
            // The whole stock, a small count, and 60, which can be more than there is:
            // priceShortage() then goes on with the 58 units bought in later.
            for (const int count : {std::max(onHand(history.movements()), 1), 5, 60}) {
                FifoCost cost = fifoCost(history.movements(), rule, Amount(count));
                priceShortage(cost, later, rule);
                ASSERT_NEAR(cost.priced.unitCost().toDouble(), plainFifo(history.movements(), later, count), 1e-9)
                    << "seed " << seed << " step " << step << " count " << count;
            }
        }
    }
}

TEST(Costing, AnEditedRowDoesNotCountItself) {
    Movements history{movement(Purchase, 10, 5), movement(Purchase, 10, 8), movement(Sale, 10, 0)};
    history[2].row = 77;
    // Leaving out row 77, the sale hasn't happened and the next ten units cost 5. Counting it, the
    // first batch is used up and they cost 8.
    EXPECT_EQ(fifoCost(history, {batches, inputs, outputs, 77}, Amount(10)).priced.unitCost(), Amount(5));
    EXPECT_EQ(fifoCost(history, {batches, inputs, outputs}, Amount(10)).priced.unitCost(), Amount(8));
}

TEST(Costing, MovingAverageAgreesAfterEveryStep) {
    const AverageRule keeping{
        .arrivals = batches, .others = {inputs, outputs}, .emptied = AverageRule::Emptied::KeepsOrSets};
    // Names returns alone and leaves the outputs to restLeaves. Both rules can be held against
    // plainAverage(), which works with total, because movement() sets total to count times price.
    const AverageRule setting{.arrivals = batches,
                              .others = {KindList(u"10"), {}},
                              .restLeaves = true,
                              .byPrice = true,
                              .emptied = AverageRule::Emptied::Sets};
    for (unsigned seed = 1; seed <= 300; ++seed) {
        // The seed also picks the start: 20 with a price, 20 owed, or 20 on hand without a price.
        History history(seed, movement(std::array{Opening, Sale, SaleReturn}[seed % 3], 20, 7.25));
        for (int step = 0; step < 60; ++step) {
            history.step();
            const Movements& moved = history.movements();
            ASSERT_NEAR(movingAverage(moved, keeping).average.toDouble(), plainAverage(moved, Settling::KeepsAverage),
                        1e-6)
                << "seed " << seed << " step " << step;
            ASSERT_NEAR(movingAverage(moved, setting).average.toDouble(), plainAverage(moved, Settling::SetsAverage),
                        1e-6)
                << "seed " << seed << " step " << step;
        }
    }
}

TEST(Costing, NewestArrivalsCoverTheStockWithWholeRows) {
    const Movements history{movement(Purchase, 10, 5), movement(Purchase, 10, 8), movement(Purchase, 4, 9),
                            movement(Sale, 16, 0)};
    // The purchase of 10 isn't cut down to the 4 still needed: 4 * 9 + 10 * 8 = 116 for 14 units.
    const StockCost newest = newestInputs(history, inputs, Amount(8));  // the last 4 and the 10 before them
    EXPECT_EQ(newest.count.text(), QStringLiteral("14"));
    EXPECT_EQ(newest.value.text(), QStringLiteral("116"));
    EXPECT_EQ(latestInput(history, inputs), 2);
}

TEST(Costing, WhatWentBackWasNeverBought) {
    constexpr int day = 14050101, sentBack = 12;
    struct Case {
        const char* what;
        double price;       // of the return
        int count, names;   // the purchase with this number; 0: none
        double fifo, left;  // value of the stock behind it; what left as a sale does
    };
    // A return cancels purchases, first the one that it names or that fits its price, and goes on
    // to others when that one is too small. So 7 at 130 take the 5 of the last purchase and 2 of
    // those at 120; 25 use up the whole 20 and leave 5.
    for (const Case& c : {Case{"its own price", 120, 5, 0, 10 * 100 + 5 * 130, 0},
                          {"the price on its bill, before the discount", 125, 5, 0, 10 * 100 + 5 * 130, 0},
                          {"the invoice that it names", 120, 5, 3, 10 * 100 + 5 * 120, 0},
                          {"an unknown price is the newest purchase's", 90, 2, 0, 10 * 100 + 5 * 120 + 3 * 130, 0},
                          {"more than that one had", 130, 7, 0, 10 * 100 + 3 * 120, 0},
                          {"more than there is", 130, 25, 0, 0, 5}}) {
        Movements moves{movement(Opening, 10, 100), movement(Purchase, 5, 120), movement(sentBack, c.count, c.price),
                        movement(Purchase, 5, 130)};
        for (size_t i = 0; i < moves.size(); ++i)
            moves[i].document = int(i), moves[i].day = day, moves[i].billed = moves[i].price;
        moves[1].billed = Amount(125);
        moves[2].purchase = c.names;
        // Changes the counts in moves, so it has to come before the stock and the costs are worked
        // out.
        takeBackPurchases(moves, {inputs, outputs});
        const Amount left = moves[2].count, onHand = stockCount(moves, {inputs, outputs});
        EXPECT_EQ(left, Amount(c.left)) << c.what;
        EXPECT_EQ(fifoCost(moves, {batches, inputs, outputs}, std::max(onHand, Amount())).priced.value, Amount(c.fifo))
            << c.what;
        const AverageCost average = movingAverage(moves, {.arrivals = batches, .others = {inputs, outputs}});
        // With nothing left of the return no movement goes out, so the average and first in, first
        // out value the same whole stock.
        if (left.isZero()) {
            EXPECT_NEAR(average.stock.value.toDouble(), c.fifo, 1e-6) << c.what;
        }
    }

    Movements later{movement(Purchase, 5, 120), movement(sentBack, 5, 120)};
    // The purchase stands first in the list, but its day is later, and the day decides.
    later[0].day = day + 1;
    later[1].day = day;
    takeBackPurchases(later, {inputs, outputs});
    EXPECT_EQ(later[1].count, Amount(5)) << "nothing goes back before it came";
    later[0].day = day;
    takeBackPurchases(later, {inputs, KindList(u"9")});
    EXPECT_EQ(later[0].count, Amount(5)) << "a question that doesn't count returns keeps its purchases";
}

TEST(Costing, WhatAStoreOwedIsTakenFromTheOthersWhicheverComesFirst) {
    for (const bool owesFirst : {true, false}) {
        Movements moves{movement(Opening, owesFirst ? -2 : 3, 10), movement(Opening, owesFirst ? 3 : -2, 10),
                        movement(Purchase, 5, 40), movement(SaleReturn, 2, 0)};
        // The stock is 8, but the two that came back have no price. Two of the 3 at 10 settle the
        // debt, so the value covers six units, 1 at 10 and 5 at 40.
        EXPECT_EQ(fifoCost(moves, {batches, inputs, outputs}, Amount(8)).priced.value, Amount(1 * 10 + 5 * 40));
    }
}
