// The unit cost of an item from the stored goods documents.
#pragma once

#include "posting/costing/Costing.h"
#include "session/Session.h"

#include <QHash>
#include <QStringList>

// Method by which an item is costed, and its details. The first and the second stock are two tables of the same kind.
struct CostRule {
    enum Method { Nothing, Fifo, LatestArrival, Average, AverageShown, NewestArrivals, StoredPrice };

    Method method = Nothing;
    const char* table = "FactorRow";
    bool fixedBatches = false;    // arrivalKinds carry the cost, else all input kinds
    bool corrections = true;      // corrections of the stock (group 37) count
    bool listsEveryYear = false;  // all years are read if fields are quoted and no account or store is given
    bool laterOpenings = true;    // opening stock of later years covers a shortage, too
    bool fallsBack = true;        // a cost of 0 becomes the stored price of the item
    bool quotesExpiry = true;     // the field "avalinenghezaa" is the expiry date of the oldest batch in stock
};
inline constexpr CostRule fifoCosting{.method = CostRule::Fifo,
                                      .fixedBatches = true,
                                      .corrections = false,
                                      .listsEveryYear = true,
                                      .laterOpenings = false},
    fifoOfAllInputs{.method = CostRule::Fifo, .corrections = false, .listsEveryYear = true, .laterOpenings = false},
    latestCosting{.method = CostRule::LatestArrival}, averageCosting{.method = CostRule::Average, .fallsBack = false},
    newestCosting{.method = CostRule::NewestArrivals, .fallsBack = false},
    storedPriceCosting{.method = CostRule::StoredPrice, .fallsBack = false};
inline constexpr CostRule secondFifoCosting{.method = CostRule::Fifo, .table = "FactorFullGha", .quotesExpiry = false},
    secondLatestCosting{.method = CostRule::LatestArrival, .table = "FactorFullGha", .quotesExpiry = false},
    secondAverageCosting{.method = CostRule::AverageShown, .table = "FactorInfoGha", .quotesExpiry = false};

struct CostQuestion {
    CostRule rule = {};
    QString item = {}, date = {};
    KindList inputs = {}, outputs = {};
    Amount count = {};                    // units whose cost is asked for, by first in, first out
    QString store = {}, account = {};     // empty: all stores, all accounts
    std::optional<int> excludedRow = {};  // the edited row doesn't count, nor do issues after it
    int issueKind = 0;                    // kind of the edited row's document
    qint64 withoutDocument = 0;           // a document whose rows don't count
    StockCost openRow = {};               // newest arrivals: the row that is being typed counts, too
    // `purchaseKind`: rows of this kind of document cost their purchase price (FiKharid).
    QString priceColumn = QStringLiteral("Fi"), purchaseKind = {};
    // Costs as in the stock's valuation: purchases less the discount of their invoice, without goods that went back to
    // the supplier.
    bool atOwnCost = false;
    QStringList quoted = {};    // fields to read from the movement that explains the cost
    bool tellsBatches = false;  // lists the batches that gave units from the stock
    QString year = session().ActiveYear;
};

struct UsedBatch {
    QString kind, number, date;
    Amount count, price;
};
struct ItemCost {
    std::optional<double> unitCost = {};  // not rounded; nothing: the item has no price
    bool isKnown = false;                 // a cost of 0 is right, as for goods that were a gift
    double ageInDays = 0;                 // average age of the units, by first in, first out only
    QStringList quoted = {};              // empty: no movement explains the cost
    std::vector<UsedBatch> batches = {};

    Amount amount() const { return Amount(unitCost.value_or(0)); }
};
// Unit cost of an item. The age of its units, or the latest price, is left in the variable KhabKalaVar for stored
// scripts.
ItemCost itemCost(const CostQuestion& question);

// Units in stock after the question's movements. A kind that is both input and output doesn't count.
Amount countInStock(const CostQuestion& question);

// Rounds an amount as numbers are shown.
Amount shownAmount(Amount value);

// While a CostingScope lives, the movements of an item are read once, not once for each row that asks for its cost.
// `items`: will be asked for in this order, and are read a hundred at a time. `stock`: units of each item on the day
// asked for, if the caller has summed them already. `lastDay`: costs will be asked for on many days up to this one, so
// movements are read once for all these days.
class CostingScope {
public:
    explicit CostingScope(const QStringList& items = {}, const QHash<QString, Amount>& stock = {});
    explicit CostingScope(const QString& lastDay);
    ~CostingScope();
    CostingScope(const CostingScope&) = delete;
    CostingScope& operator=(const CostingScope&) = delete;
};
