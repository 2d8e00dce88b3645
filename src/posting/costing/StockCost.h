// The unit cost of an item from the stored goods documents.
#pragma once

#include "posting/costing/Costing.h"
#include "session/Session.h"

#include <QHash>
#include <QStringList>

// How an item is costed. The two stocks are two tables of the same kind.
struct CostRule {
    enum Method { Nothing, Fifo, LatestArrival, Average, AverageShown, NewestArrivals, StoredPrice };

    Method method = Nothing;
    const char* table = "FactorRow";
    bool fixedBatches = false;    // built-in kinds carry the cost, else all input kinds
    bool corrections = true;      // rows of group 37 count
    bool listsEveryYear = false;  // with quoted fields and no account or store: all years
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
    Amount count = {};                    // first in, first out: how many units
    QString store = {}, account = {};     // empty: all
    std::optional<int> excludedRow = {};  // one being edited: it doesn't count, and neither do issues after it
    int issueKind = 0;                    // that of such a row
    qint64 withoutDocument = 0;           // none of its rows counts
    StockCost openRow = {};               // newest arrivals: a row being typed counts, too
    QString priceColumn = QStringLiteral("Fi"), purchaseKind = {};  // documents of this kind cost their FiKharid
    // As the stock is valued: purchases less the discount of their invoice, and without what went back to the supplier.
    bool atOwnCost = false;
    QStringList quoted = {};    // fields of the movement that speaks for the answer
    bool tellsBatches = false;  // each that gave units from the stock
    QString year = session().ActiveYear;
};

struct UsedBatch {
    QString kind, number, date;
    Amount count, price;
};
struct ItemCost {
    std::optional<double> unitCost = {};  // with all its digits; nothing: the item has no price
    bool isKnown = false;                 // also when it is 0: goods that were a gift
    double ageInDays = 0;                 // of the units, on the average; first in, first out only
    QStringList quoted = {};              // empty: no movement speaks for the answer
    std::vector<UsedBatch> batches = {};

    Amount amount() const { return Amount(unitCost.value_or(0)); }
};
// Leaves the age, or the latest price, in the variable KhabKalaVar, where stored scripts find it.
ItemCost itemCost(const CostQuestion& question);

// What the question's movements leave in stock. A kind that is both input and output counts nothing.
Amount countInStock(const CostQuestion& question);

// Rounded as numbers are shown.
Amount shownAmount(Amount value);

// While one lives, the movements of an item are read once, not once for each row that asks for its cost. The items that
// will be asked for, in their order, are read a hundred at a time. `stock`: what there is of each on the day
// that is asked for, where somebody has summed it already. `lastDay`: an item will be asked for on many days up to this
// one, and is read once for all.
class CostingScope {
public:
    explicit CostingScope(const QStringList& items = {}, const QHash<QString, Amount>& stock = {});
    explicit CostingScope(const QString& lastDay);
    ~CostingScope();
    CostingScope(const CostingScope&) = delete;
    CostingScope& operator=(const CostingScope&) = delete;
};
