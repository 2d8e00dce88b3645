// The costing asked in the short language of scripts, by the filter of their window:
//   selection  mode ["-" row left out] ["@" store of FilterStoreCode] ["#" account, "…=store", or "&" row being typed]
//              1, 5 first in first out   2 latest arrival   3 moving average   4 newest arrivals   6 stored price
//   output     [">" tell the batches] ["label:field-label:field…"] ["*" price column ["*" kind that costs FiKharid]]
#pragma once

#include "posting/costing/StockCost.h"
#include "session/FilterAnswer.h"

QString CalcFifoCost(FilterAnswer& filter, const QString& selection, const QString& date, const QString& materialCode,
                     const QString& inTypes, const QString& outTypes, Amount count, const QString& output);
// CalcFifoCost() over the views of the second stock; modes 1 to 3, no "#".
QString CalcFifoCostGha(FilterAnswer& filter, const QString& selection, const QString& date,
                        const QString& materialCode, const QString& inTypes, const QString& outTypes, Amount count,
                        const QString& output);

// What stands before the "#" of a selection.
void chooseCosting(CostQuestion& question, const QString& text, const FilterAnswer& filter);
// What stands behind the "#". A store stays chosen for the commands that follow.
void narrow(CostQuestion& question, const QString& text, FilterAnswer& filter);
