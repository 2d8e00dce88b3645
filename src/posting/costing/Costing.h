// Methods of costing goods. They work on the movements of one item, sorted by date, without database or options.
// Structs such as FifoRule hold what differs between the callers of a method.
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
    bool operator==(const KindList& other) const = default;

private:
    std::vector<int> m_kinds;  // a few kinds, which are searched faster in a list than in a set
};

// Kinds of documents whose goods come in at a price of their own: opening stock, purchases and products.
inline const KindList arrivalKinds(u"14-11-111-113-159");

struct Movement {
    int kind = 0;
    int row = 0;  // key of the stored row
    int year = 0;
    int record = 0;  // row of the loaded result set, where further columns stand
    Amount count;
    Amount price;  // price of one unit
    Amount total;  // price of all units of the row; 0 if it wasn't read
    Amount signedCount;

    // From here on: values that are read for takeBackPurchases() alone, and are else 0.
    int day = 0;       // date as a number: 14050131
    int document = 0;  // document number
    int purchase = 0;  // number of the purchase that a return names; 0: none
    Amount billed;     // unit price as it was read; `price` may also include a share of the charges and discount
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

// Treats goods that went back to their supplier as never bought. Otherwise a price that has changed meanwhile would
// make a profit or loss of the return. The units of a return are taken out of the purchase that it names, or else out
// of the one that fits best.
void takeBackPurchases(Movements& movements, const StockKinds& kinds);
// Treats stock receipts with a price as purchases if there is no opening stock, purchase or product among the
// movements, since only the receipts tell then what the item costs.
void priceReceipts(Movements& movements);

// First in, first out: the stock consists of the newest batches, and the oldest of them leave first.
struct FifoRule {
    KindList batches;                    // kinds of arrivals that carry a cost
    KindList inputs = {}, outputs = {};  // document kinds that raise the stock, and those that lower it
    // Key of a row that is left out, together with issues after it. 0: a row that isn't stored yet; nothing: no row.
    std::optional<int> excludedRow = {};
    // Units in stock beyond those of all batches, such as found ones. True: they leave first, at the price of the
    // oldest batch. False: they leave last, and don't count in the unit cost.
    bool pricesFound = false;
    std::optional<Amount> onHand = {};  // units in stock, if the caller knows them; else the movements are summed
};

// Units taken from one arrival. `ageWeight`: the arrival's weight in the average age of all units taken.
struct PricedPart {
    int movement = 0;
    Amount count, price, ageWeight;
};

struct FifoCost {
    StockCost priced;
    Amount shortage;                // units that the stock lacks, for this issue and for earlier ones
    std::vector<PricedPart> parts;  // units taken from batches in stock, the oldest first
    std::vector<PricedPart> later;  // units that priceShortage() takes from `others` to cover `shortage`
    // Place of the movement that tells the expiry date: the oldest batch in stock, if there is one; -1: there are no
    // movements.
    int oldestInStock = -1;
    int described = -1;           // place of the movement that is quoted with the cost (see describedLater); -1: none
    bool describedLater = false;  // true: `described` is a place in the movements of priceShortage()
    std::optional<Amount> lastPrice;  // price of the last batch used, or of the newest if none was; nothing: no batch
    bool tookNewerBatches = false;    // true: newer batches than the oldest gave units, too
};
FifoCost fifoCost(const Movements& movements, const FifoRule& rule, Amount count);
// Prices the units that the stock lacks. They count as taken from `others`, such as later purchases.
void priceShortage(FifoCost& result, const Movements& others, const FifoRule& rule);

// Settles batches below 0, such as the opening stock of a store that owed goods: their units are taken from earlier
// batches, then from later batches of the same kind.
void settleNegativeBatches(Movements& movements, const KindList& batches);

// Moving average: arrivals change the average price, and other movements are valued at it.
struct AverageRule {
    // What happens to the average price if the stock is empty after an arrival (see nearlyNothing): it stays, becomes
    // the arrival's price only if that is the first one, always becomes the arrival's price, or is forgotten.
    enum class Emptied { Keeps, KeepsOrSets, Sets, Forgets };
    // Goods that moved before the purchase that prices them have a provisional value. This says when an arrival
    // corrects the value: always, only while there is no average price, or never.
    enum class Corrects { Always, WithoutAverage, Never };

    KindList arrivals;
    StockKinds others;
    bool restLeaves = false;     // all kinds but arrivals and others.in lower the stock
    bool arrivalsLeave = false;  // an arrival whose kind is in others.out, too, leaves the stock at once
    bool byPrice = false;        // an arrival is worth its price times its units; false: the total of its row
    Amount nearlyNothing = {};   // after an arrival, a stock nearer to 0 than this counts as empty
    Emptied emptied = Emptied::Keeps;
    Corrects corrects = Corrects::Always;
    std::function<Amount(Amount)> shown = {};  // rounds the average at which goods are valued; none: no rounding
    std::function<Amount(const Movement&)> initial = {};  // new average price if it is 0 at an issue; none: it stays 0
    // For averageOfIssue(): price of units in stock that no arrival has priced.
    std::function<Amount()> unbought = {};
};
struct AverageCost {
    StockCost stock;
    Amount average;
    bool isPriced = false;  // true: units of a kind in AverageRule::arrivals have come in

    void move(const Movement& movement, const AverageRule& rule);
    void add(Amount count);  // adds units at the average price, or takes them out if `count` is below 0
};
AverageCost movingAverage(const Movements& movements, const AverageRule& rule);
// Unit cost of `count` units that are issued at `place` among the movements, or come in there if `count` is below 0.
// `without`: the movements before that place. Later issues don't count. `later` gives the arrivals after all these
// movements; it is only called if the movements don't tell the cost.
Amount averageOfIssue(const Movements& movements, const AverageRule& rule, Amount count, size_t place,
                      AverageCost without, const std::function<Movements()>& later);

struct NewestRule {
    bool byPrice = false;        // an arrival is worth its price times its units; false: the total of its row
    bool startsUnasked = false;  // true: even an empty stock gets a price if the latest movement is an arrival
};
// Units and value of the newest arrivals that together cover the stock. The oldest of them counts whole.
StockCost newestInputs(const Movements& movements, const KindList& inputs, Amount stock, const NewestRule& rule = {});
// Place of the latest movement of these kinds, if possible of one with units; -1: there is none.
int latestInput(const Movements& movements, const KindList& inputs);

// Units left of an arrival or issue, for takeOldest().
struct OpenLot {
    int row = 0;
    Amount count, price = {};
};
using OpenLots = std::deque<OpenLot>;  // the oldest lot comes first
// Takes `count` units from the oldest lots, or as many as there are. `tell` is called for each lot with the number of
// units that it gave; for the oldest one even if that is 0.
void takeOldest(OpenLots& lots, Amount count, const std::function<void(OpenLot& lot, Amount taken)>& tell);
