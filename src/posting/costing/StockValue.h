// Units of an item in stock at a date, and their value. An empty store means all stores.
#pragma once

#include "posting/costing/StockCost.h"

struct StockValue {
    Amount count, value;
    double unitCost = 0;
};

// Price kind of the option FiExecute: 0 and 1 are first in, first out with the prices of the column Fi or FiTamam, 3 is
// the moving average, and any other number the last purchase price.
inline constexpr int movingAverageMethod = 3;
int chosenPriceKind();
bool costsItemByItem(int priceKind);  // false: items cost as much as in their last purchase
// Column that prices goods by price kind; "" for the last purchase price, though that is in Fi. `known`: number of
// price kinds with a column of their own: 2, or 3 for the stock summed by FCountSignG, where price kind 2 has the
// column Mavad.
QString priceColumnOf(int priceKind, int known = 2);

// Units of an item in stock on the evening of `date`, and their value by the costing that `priceKind` names.
StockValue GetStockFifoValue(const QString& materialCode, const QString& date, int priceKind, const QString& store);
// Units and value of an item in stock on the evening before `date`, by first in, first out (`priceKind` 0 or 1). If it
// hasn't moved before `date`, as with "0000/00/00", it has its opening value.
StockValue GetStockFifoValueBeforeDate(const QString& materialCode, const QString& date, int priceKind,
                                       const QString& store);
// Unit cost of `count` units that a document of this kind moves on `date`. `excludedRow`: their own row, if it is
// stored already. `withoutDocument`: id of a document whose rows don't count.
double costOfIssue(const QString& materialCode, const QString& date, Amount count, int kind,
                   std::optional<int> excludedRow = {}, qint64 withoutDocument = 0);
// The same for a stored row. Nothing: the books have no price of these goods.
std::optional<Amount> knownCostOfIssue(const QString& materialCode, const QString& date, Amount count, int kind,
                                       int row);
// Unit costs of those among the items that are services, by code. The year's bills for a service are shared among all
// that was sold of it, whatever came back, or was bought, if that is more: so its invoices together cost what was paid.
QHash<QString, Amount> unitCostsOfServices(const QStringList& items);

// Units and value of an item in the stock summed by FCountSignG, by first in, first out. `priceKind` (0 to 2) tells the
// price column; 3 is the moving average.
StockValue GetStockFifoValueGha(const QString& materialCode, const QString& date, int priceKind, const QString& store,
                                const KindList& inputs, const KindList& outputs);
// Units and value of an item in the stock summed by FCountSignG, at the moving average whatever the `priceKind`.
StockValue GetStockFifoValueGha3(const QString& materialCode, const QString& date, int priceKind, const QString& store,
                                 const KindList& inputs, const KindList& outputs);
