// Units of an item in stock at a date, and their value. An empty store means all stores.
#pragma once

#include "posting/costing/StockCost.h"

struct StockValue {
    Amount count, value;
    double unitCost = 0;
};

// Price kinds: 0 Fi, 1 FiTamam, 2 Mavad (second stock only). The first stock also knows 3, the moving average, and
// takes any other number for the last purchase price, as in the option FiExecute.
int chosenPriceKind();
bool costsItemByItem(int priceKind);                  // an item's cost depends on its movements, not on one price
QString priceColumnOf(int priceKind, int known = 2);  // column of the price; "" for an unknown kind

// Stock of an item, counted by the kinds of documents in the options InputType and ExitType.
StockValue GetStockFifoValue(const QString& materialCode, const QString& date, int priceKind, const QString& store);
// The stock in the evening before `date`; "0000/00/00" is the opening stock of the year.
StockValue GetStockFifoValueBeforeDate(const QString& materialCode, const QString& date, int priceKind,
                                       const QString& store);
// Unit cost of `count` units that leave on `date` by a document of this kind. `excludedRow`: the issue's own row, if it
// is stored already. `withoutDocument`: a document whose rows don't count, on whatever day.
double costOfIssue(const QString& materialCode, const QString& date, Amount count, int kind,
                   std::optional<int> excludedRow = {}, qint64 withoutDocument = 0);

// Value of the second stock, by first in first out (Gha) or at the moving average (Gha3).
StockValue GetStockFifoValueGha(const QString& materialCode, const QString& date, int priceKind, const QString& store,
                                const KindList& inputs, const KindList& outputs);
StockValue GetStockFifoValueGha3(const QString& materialCode, const QString& date, int priceKind, const QString& store,
                                 const KindList& inputs, const KindList& outputs);
