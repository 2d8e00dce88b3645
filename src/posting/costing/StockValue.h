// How much of an item is in stock at a date, and what it is worth. An empty store means all of them.
#pragma once

#include "posting/costing/StockCost.h"

struct StockValue {
    Amount count, value;
    double unitCost = 0;
};

// Price kinds: 0 Fi, 1 FiTamam, 2 Mavad (second stock only). The first stock also knows 3, the moving average, and
// takes any other for the last purchase price, as the option FiExecute has them.
int chosenPriceKind();
bool costsItemByItem(int priceKind);                  // by what is left of its movements, not by one price
QString priceColumnOf(int priceKind, int known = 2);  // "" for a kind that names none: the costing fails

// By the kinds of the options InputType and ExitType.
StockValue GetStockFifoValue(const QString& materialCode, const QString& date, int priceKind, const QString& store);
// The stock in the evening before `date`; "0000/00/00" is the opening stock of the year.
StockValue GetStockFifoValueBeforeDate(const QString& materialCode, const QString& date, int priceKind,
                                       const QString& store);
// What a unit costs of so many that leave that day with a document of that kind. `excludedRow`: they have done so
// already, as this one. `withoutDocument`: nothing that it has moved counts, on whatever day.
double costOfIssue(const QString& materialCode, const QString& date, Amount count, int kind,
                   std::optional<int> excludedRow = {}, qint64 withoutDocument = 0);

// The second stock, first in first out or at its moving average.
StockValue GetStockFifoValueGha(const QString& materialCode, const QString& date, int priceKind, const QString& store,
                                const KindList& inputs, const KindList& outputs);
StockValue GetStockFifoValueGha3(const QString& materialCode, const QString& date, int priceKind, const QString& store,
                                 const KindList& inputs, const KindList& outputs);
