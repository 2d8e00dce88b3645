// What goods cost, worked out from the movements of one item: no database, no options. Movements come in the order of
// the books: by date, on one date by descending kind, then by document number. A rule names what is particular to a
// question.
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
    bool meets(const KindList& other) const;  // one kind stands in both

private:
    std::vector<int> m_kinds;  // a handful: searching them in turn is the fastest way
};

// What comes in at a price of its own: opening stock, purchases and products.
inline const KindList arrivalKinds(u"14-11-111-113-159");

struct Movement {
    int kind = 0;
    int row = 0;     // key of the stored row
    int year = 0;    // fiscal year
    int record = 0;  // where the loaded result set keeps the rest of it
    Amount count;
    Amount price;  // of one unit
    Amount total;  // of the line
    Amount signedCount;

    // Of purchases and their returns only:
    int day = 0;       // 14050131
    int document = 0;  // its number
    int purchase = 0;  // number of the purchase that a return names; 0: none
    Amount billed;     // the price on the invoice, before its discount
};
using Movements = std::vector<Movement>;

struct StockCost {
    Amount count, value;
    Amount unitCost() const { return value / count; }  // of nothing: 0
};

// What raises and what lowers the stock.
struct StockKinds {
    enum class Both { ComesIn, Leaves, Cancels };  // a kind that stands in both lists

    KindList in, out;
    Both both = Both::ComesIn;

    int sign(int kind) const;
    Amount signedCount(int kind, Amount count) const;
};
Amount stockCount(const Movements& movements, const StockKinds& kinds);

// Goods that went back to their supplier count as never bought, or a price that has changed since would make a profit
// of them. A return takes back the purchase that it names, else the newest one at its price, else the newest one. What
// no purchase covers leaves as a sale does. Nothing happens where the kinds don't count both.
void takeBackPurchases(Movements& movements, const StockKinds& kinds);
// Goods that were never bought are worth what their stock receipts say: these are purchases then.
void priceReceipts(Movements& movements);

// First in, first out: the stock consists of the newest batches, and the oldest of them leave first.
struct FifoRule {
    KindList batches;                     // arrivals that carry a cost
    KindList inputs = {}, outputs = {};   // what raises and lowers the stock; a kind of both lists does both
    std::optional<int> excludedRow = {};  // it doesn't count, and neither do issues after it
    // What is there beyond all batches, found by a count or back from last year's customers, is as old as the oldest
    // one and leaves before it. Else it has no price, and is worth the average of the others.
    bool pricesFound = false;
    std::optional<Amount> onHand = {};  // where the movements are batches alone
};

// One batch that gave units, and how much its age weighs in the average age.
struct PricedPart {
    int movement = 0;
    Amount count, price, ageWeight;
};

struct FifoCost {
    StockCost priced;
    Amount shortage;                  // asked for beyond the stock
    std::vector<PricedPart> parts;    // taken from stock, the oldest first
    std::vector<PricedPart> later;    // taken by priceShortage()
    int oldestInStock = -1;           // movement that the present stock begins with
    int described = -1;               // movement that speaks for the whole answer
    bool describedLater = false;      // … among those of priceShortage()
    std::optional<Amount> lastPrice;  // of the last batch; nothing: none was bought so far
    bool tookNewerBatches = false;    // more than the oldest one
};
FifoCost fifoCost(const Movements& movements, const FifoRule& rule, Amount count);
// What the stock couldn't cover is priced by other arrivals in their order, such as those that came afterwards.
void priceShortage(FifoCost& result, const Movements& others, const FifoRule& rule);

// A batch below zero, such as that of a store that owed goods when the year began, takes its units from those before
// it, then from others of its kind.
void settleNegativeBatches(Movements& movements, const KindList& batches);

// The moving average: arrivals set it, everything else moves at it.
struct AverageRule {
    // Where an arrival ends with nothing in stock, it keeps the average, or sets the first one, sets it in any case, or
    // leaves none.
    enum class Emptied { Keeps, KeepsOrSets, Sets, Forgets };
    // Goods that left before they came, or moved before there was a price, had a first, wrong value. An arrival
    // corrects it, or does so only while there is no average, or never.
    enum class Corrects { Always, WithoutAverage, Never };

    KindList arrivals;
    StockKinds others;
    bool restLeaves = false;     // kinds of neither list lower the stock, too
    bool arrivalsLeave = false;  // an arrival whose kind is among the issues, too, leaves again
    bool byPrice = false;        // an arrival is worth its price times its units, else its line's total
    Amount nearlyNothing = {};   // a smaller stock counts as none
    Emptied emptied = Emptied::Keeps;
    Corrects corrects = Corrects::Always;
    std::function<Amount(Amount)> shown = {};             // issues leave at the average as the ledger shows it
    std::function<Amount(const Movement&)> initial = {};  // what an issue costs that finds no average
    std::function<Amount()> unbought = {};                // what goods are worth that came back, where none arrive
};
struct AverageCost {
    StockCost stock;
    Amount average;
    bool isPriced = false;  // something has arrived

    void move(const Movement& movement, const AverageRule& rule);
    void add(Amount count);  // at the average
};
AverageCost movingAverage(const Movements& movements, const AverageRule& rule);
// What a unit costs of so many that leave with the row of that place, or in front of it. It doesn't count itself, and
// neither do issues after it. `later` answers what came afterwards, if the units weren't there on that day. A count
// below zero comes in.
Amount averageOfIssue(const Movements& movements, const AverageRule& rule, Amount count, size_t place,
                      const std::function<Movements()>& later);

// The newest arrivals that cover the stock, the last of them whole.
struct NewestRule {
    bool byPrice = false;        // as above
    bool startsUnasked = false;  // the latest movement counts even where the stock needs none
};
StockCost newestInputs(const Movements& movements, const KindList& inputs, Amount stock, const NewestRule& rule = {});
// Those of which nothing is left come last. -1 when there is none.
int latestInput(const Movements& movements, const KindList& inputs);

// Rows of a table whose units are still open, the oldest first.
struct OpenLot {
    int row = 0;
    Amount count, price = {};
};
using OpenLots = std::deque<OpenLot>;
// Takes units from the oldest lots, telling of each what it gave; the oldest one is asked even for none.
void takeOldest(OpenLots& lots, Amount count, const std::function<void(OpenLot& lot, Amount taken)>& tell);
