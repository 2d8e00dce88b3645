// What goods cost, worked out from the movements of one item: no database, no options, no rounding of the result.
// Movements come in the order of the books: by date, on one date by descending kind, then by document number.
#pragma once

#include "toolkit/values/Amount.h"

#include <functional>
#include <optional>
#include <vector>

// Document kinds as options and scripts name them: codes joined by "-".
class KindList {
public:
    KindList() = default;
    KindList(QStringView joinedByDashes);
    bool contains(int kind) const;
    bool meets(const KindList& other) const;  // one kind stands in both

private:
    std::vector<int> m_kinds;  // a handful: searching them in turn is the fastest way
};

struct Movement {
    int kind = 0;
    int row = 0;     // key of the stored row
    int year = 0;    // fiscal year
    int record = 0;  // where the loaded result set keeps the rest of it
    Amount count;
    Amount price;  // of one unit
    Amount total;  // of the line
    Amount signedCount;
};
using Movements = std::vector<Movement>;

struct CostRules {
    KindList batches;          // arrivals that carry a cost
    KindList inputs, outputs;  // what raises and lowers the stock
    int excludedRow = 0;       // a row being edited: it doesn't count, and neither do issues after it
};

// One batch that gave units, and how much its age weighs in the average age.
struct PricedPart {
    int movement = 0;
    Amount count, price, ageWeight;
};

struct FifoCost {
    Amount cost, units;             // of everything priced
    Amount shortage;                // asked for beyond the stock
    std::vector<PricedPart> parts;  // taken from stock, the oldest first
    std::vector<PricedPart> later;  // taken from arrivals after the date
    int oldestInStock = -1;         // movement that the present stock begins with
    int described = -1;             // movement that speaks for the whole answer
    bool describedLater = false;    // … among those after the date
    std::optional<Amount> lastPrice;  // of the last batch; nothing: none was bought so far
    bool tookNewerBatches = false;  // more than the oldest one

    double unitCost() const { return units.isZero() ? 0 : cost.toDouble() / units.toDouble(); }
};

// A batch below zero, such as that of a store that owed goods when the year began, takes its units from those before it.
void settleNegativeBatches(Movements& movements, const KindList& batches);

// First in, first out: the stock consists of the newest batches; the oldest of them leave first.
FifoCost fifoCost(const Movements& movements, const CostRules& rules, Amount count);
// What the stock couldn't cover is priced by the arrivals that came afterwards.
void priceShortage(FifoCost& result, const Movements& later, const CostRules& rules);

int latestInput(const Movements& movements, const KindList& inputs);  // -1 when there is none

// Arrivals set the average, everything else moves at it. Goods that left before they came are settled at the price of
// the arrival that brings them; else their first, wrong value would stay in the average of all later ones.
struct AverageRules {
    KindList pricing{u"14-11-111-113-159-122"};
    KindList returns{u"10-510"};
    KindList inputs, outputs;
};
Amount movingAverage(const Movements& movements, const AverageRules& rules);
Amount movingAverageWithCosts(const Movements& movements, const AverageRules& rules);
// Issues leave at the unit cost as it is shown, so the ledger that prints both adds up.
Amount movingAverageShown(const Movements& movements, const AverageRules& rules,
                          const std::function<Amount(Amount)>& shown);

// The newest whole arrivals that cover the stock.
struct NewestInputs {
    Amount value, count;
    Amount unitCost() const { return count.isZero() ? Amount() : value / count; }
};
NewestInputs newestInputs(const Movements& movements, const KindList& inputs, int excludedRow);

// Units on hand: arrivals less issues. A kind that stands in both lists counts both ways.
Amount stockCount(const Movements& movements, const KindList& inputs, const KindList& outputs);
