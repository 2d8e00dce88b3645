// Cost of goods, worked out from the movements of one item, without database or options. Movements are sorted as in the
// books: by date, on one date by descending kind, then by document number. A rule holds what differs between callers of
// a costing method.
#pragma once

#include "toolkit/values/Amount.h"

#include <deque>
#include <functional>
#include <optional>
#include <vector>

// Document kinds as options and scripts name them: codes joined by "-".
class KindList {
public:
    KindList() = default;
    KindList(QStringView joinedByDashes);
    bool contains(int kind) const;
    QString codes() const;                    // "14,11", for SQL
    bool meets(const KindList& other) const;  // true: the lists share a kind

private:
    std::vector<int> m_kinds;  // so few kinds that a search in turn is the fastest
};

// Kinds of documents whose goods come in at a price of their own: opening stock, purchases and products.
inline const KindList arrivalKinds(u"14-11-111-113-159");

struct Movement {
    int kind = 0;
    int row = 0;  // key of the stored row
    int year = 0;
    int record = 0;  // row of the loaded result set, which has further columns
    Amount count;
    Amount price;  // price of one unit
    Amount total;  // amount of the whole line
    Amount signedCount;

    // Only set for opening stock, purchases and returns to suppliers:
    int day = 0;       // date as a number: 14050131
    int document = 0;  // document number
    int purchase = 0;  // number of the purchase that a return names; 0: none
    Amount billed;     // unit price on the invoice, before the invoice's discount
};
using Movements = std::vector<Movement>;

struct StockCost {
    Amount count, value;
    Amount unitCost() const { return value / count; }  // price of a unit; 0 if there are no units
};

// Kinds of documents that raise the stock, and kinds that lower it.
struct StockKinds {
    enum class Both { ComesIn, Leaves, Cancels };  // effect of a kind that stands in both lists

    KindList in, out;
    Both both = Both::ComesIn;

    int sign(int kind) const;
    Amount signedCount(int kind, Amount count) const;
};
Amount stockCount(const Movements& movements, const StockKinds& kinds);

// Treats goods that went back to their supplier as never bought, since a price that has changed meanwhile would make a
// profit of the return. A return cancels the purchase that it names, else the newest purchase at its price, else the
// newest purchase. Units that no purchase covers leave as sold units do. Nothing is done if `kinds` don't count both
// purchases and returns.
void takeBackPurchases(Movements& movements, const StockKinds& kinds);
// Turns stock receipts with a price into purchases if the item was never bought, since only these receipts tell what it
// costs.
void priceReceipts(Movements& movements);

// First in, first out: the stock consists of the newest batches, and the oldest of them leave first.
struct FifoRule {
    KindList batches;                     // kinds of arrivals that carry a cost
    KindList inputs = {}, outputs = {};   // kinds that raise and lower the stock
    std::optional<int> excludedRow = {};  // a row that doesn't count; nor do issues after it
    // Units in stock beyond all batches were found by a count, or came back from last year's customers. True: they cost
    // as the oldest batch and leave before it. False: they have no price, and count at the average of the other units.
    bool pricesFound = false;
    std::optional<Amount> onHand = {};  // units in stock, if only batches were read
};

// Units taken from one batch, and the batch's weight in their average age.
struct PricedPart {
    int movement = 0;
    Amount count, price, ageWeight;
};

struct FifoCost {
    StockCost priced;
    Amount shortage;                  // units asked for beyond the stock
    std::vector<PricedPart> parts;    // units taken from stock, the oldest batch first
    std::vector<PricedPart> later;    // units that priceShortage() took from later arrivals
    int oldestInStock = -1;           // oldest movement of the present stock
    int described = -1;               // movement that explains the cost, for callers that quote its fields
    bool describedLater = false;      // `described` is a later arrival, see priceShortage()
    std::optional<Amount> lastPrice;  // of the batch reached last, at first the newest; nothing: none was bought
    bool tookNewerBatches = false;    // the oldest batch wasn't enough
};
FifoCost fifoCost(const Movements& movements, const FifoRule& rule, Amount count);
// Prices the units that the stock couldn't cover by other arrivals in their order, such as later purchases.
void priceShortage(FifoCost& result, const Movements& others, const FifoRule& rule);

// Settles batches below 0, such as the opening stock of a store that owed goods: their units are taken from earlier
// batches, then from later batches of the same kind.
void settleNegativeBatches(Movements& movements, const KindList& batches);

// Moving average: arrivals change the average price, and all other movements are valued at it.
struct AverageRule {
    // Average price after an arrival that leaves nothing in stock: the price is kept, set by a first arrival only, set
    // by every arrival, or forgotten.
    enum class Emptied { Keeps, KeepsOrSets, Sets, Forgets };
    // Goods that left before they came, or moved before there was a price, have a provisional value. An arrival
    // corrects this value always, only while there is no average price, or never.
    enum class Corrects { Always, WithoutAverage, Never };

    KindList arrivals;
    StockKinds others;
    bool restLeaves = false;     // kinds in neither list of `others` lower the stock, too
    bool arrivalsLeave = false;  // an arrival whose kind also is an issue leaves at once
    bool byPrice = false;        // an arrival is worth its price times its units, else its line's total
    Amount nearlyNothing = {};   // a stock of fewer units counts as empty
    Emptied emptied = Emptied::Keeps;
    Corrects corrects = Corrects::Always;
    std::function<Amount(Amount)> shown = {};             // rounds the average as the ledger shows it
    std::function<Amount(const Movement&)> initial = {};  // cost of an issue before there is an average
    std::function<Amount()> unbought = {};                // unit value of goods that have no arrival
};
struct AverageCost {
    StockCost stock;
    Amount average;
    bool isPriced = false;  // goods have arrived, so there is a price

    void move(const Movement& movement, const AverageRule& rule);
    void add(Amount count);  // adds units to the stock, at the average price
};
AverageCost movingAverage(const Movements& movements, const AverageRule& rule);
// Unit cost of `count` units that are issued at `place` among the movements; a count below 0 comes in. The row at
// `place` doesn't count itself, nor do later issues. `later` returns the arrivals after the movements, and is only
// called if the units weren't in stock yet.
Amount averageOfIssue(const Movements& movements, const AverageRule& rule, Amount count, size_t place,
                      const std::function<Movements()>& later);

// The newest arrivals that together cover the stock; the oldest of these counts whole.
struct NewestRule {
    bool byPrice = false;        // an arrival is worth its price times its units
    bool startsUnasked = false;  // the latest movement counts even if the stock is empty
};
StockCost newestInputs(const Movements& movements, const KindList& inputs, Amount stock, const NewestRule& rule = {});
// The latest movement of these kinds; movements without units are only taken if there are no others. -1: there is none.
int latestInput(const Movements& movements, const KindList& inputs);

// Rows of a table with units that aren't used up yet, the oldest row first.
struct OpenLot {
    int row = 0;
    Amount count, price = {};
};
using OpenLots = std::deque<OpenLot>;
// Takes units from the oldest lots, and tells for each lot how many it gave. The oldest lot is told of even if `count`
// is 0.
void takeOldest(OpenLots& lots, Amount count, const std::function<void(OpenLot& lot, Amount taken)>& tell);
