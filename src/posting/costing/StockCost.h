// The unit cost of an item, worked out from the stored goods documents.
#pragma once

#include "posting/costing/Costing.h"
#include "session/Session.h"

#include <QHash>
#include <QStringList>

// Method by which items are costed, and its details. `table` tells which sum is the stock: that of the column
// FCountSign, or that of FCountSignG.
struct CostRule {
    enum Method { Nothing, Fifo, LatestArrival, Average, AverageShown, NewestArrivals, StoredPrice };

    Method method = Nothing;
    const char* table = "FactorRow";
    bool fixedBatches = false;    // with Fifo, arrivalKinds carry a cost; false: all input kinds do
    bool corrections = true;      // false: questions about a single year leave out corrections of the stock (SType 37)
    bool listsEveryYear = false;  // reads earlier years, too, if `quoted` has fields and no account or store is given
    bool laterOpenings = true;    // false: Fifo doesn't cover a shortage with opening stock of later years
    bool fallsBack = true;        // M2, the price in the item's own record, replaces a cost of 0 (see isKnown)
    bool quotesExpiry = true;     // "avalinenghezaa" is no column: with Fifo it gives the oldest units' expiry date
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
    Amount count = {};                 // units whose cost is asked for
    QString store = {}, account = {};  // empty: all stores, all accounts
    // Key of the units' own row, which is left out; 0: it isn't stored yet. The moving average needs a value here, even
    // 0, and `atOwnCost` to price these units, else it prices the whole stock.
    std::optional<int> excludedRow = {};
    int issueKind = 0;           // kind of the document that moves these units
    qint64 withoutDocument = 0;  // id of a document whose rows don't count; 0: none
    StockCost openRow = {};      // units and value of the row that is being typed, one more arrival for NewestArrivals
    // For Fifo and LatestArrival: column with the price of a row. Rows of the document kind `purchaseKind` count at
    // their purchase price (FiKharid), if they have one.
    QString priceColumn = QStringLiteral("Fi"), purchaseKind = {};
    // Costs as when the stock is valued: the charges of a purchase raise its price and the discount lowers it, and
    // goods that went back to the supplier count as never bought.
    bool atOwnCost = false;
    QStringList quoted = {};    // fields of a movement that Fifo and LatestArrival quote with the cost
    bool tellsBatches = false;  // Fifo also lists the batches in stock that give the units, if fields are `quoted`
    QString year = session().ActiveYear;
};

struct UsedBatch {
    QString kind, number, date;
    Amount count, price;
};
struct ItemCost {
    std::optional<double> unitCost = {};  // nothing: StoredPrice found none, or no method was given
    bool isKnown = false;                 // true: Fifo with `atOwnCost` has found that even a cost of 0 is right
    // Average age of the units by Fifo. If the stock lacks some of them, only units that came after the question's date
    // count: the age is below 0, or 0 if none came. Other methods: 0.
    double ageInDays = 0;
    QStringList quoted = {};  // values for CostQuestion::quoted; empty: no movement is quoted
    std::vector<UsedBatch> batches = {};

    Amount amount() const { return Amount(unitCost.value_or(0)); }
};
// Unit cost of an item. For stored scripts, the variable KhabKalaVar gets the age of the units in days (Fifo), the
// price of the latest arrival (LatestArrival), or 0.
ItemCost itemCost(const CostQuestion& question);

Amount countInStock(const CostQuestion& question);

// Rounds an amount as the program shows it.
Amount shownAmount(Amount value);

// While a CostingScope lives, movements that were read for one question serve later ones, too. Documents that are
// stored meanwhile may be missed.
class CostingScope {
public:
    // `items`: codes of items in the order in which their costs will be asked for, so that movements of many items can
    // be read together. `stock`: units of each item on the day asked for, if the caller knows them already.
    explicit CostingScope(const QStringList& items = {}, const QHash<QString, Amount>& stock = {});
    // Costs will be asked for on many days until `lastDay`, so the movements until then are read at once.
    explicit CostingScope(const QString& lastDay);
    ~CostingScope();
    CostingScope(const CostingScope&) = delete;
    CostingScope& operator=(const CostingScope&) = delete;
};
