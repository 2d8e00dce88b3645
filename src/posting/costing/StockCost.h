// The unit cost of an item from the stored goods documents, asked in the short language of scripts:
//   selection  mode ["-" row left out] ["@" store] ["#" account, "…=store", or "&" row being typed]
//              1, 5 first in first out   2 latest arrival   3 moving average   4 newest arrivals   6 stored price
//   output     [">" tell the batches] ["label:field-label:field…"] ["*" price column ["*" kind that costs FiKharid]]
#pragma once

#include "toolkit/values/Amount.h"

#include <QString>

QString CalcFifoCost(const QString& selection, const QString& date, const QString& materialCode, const QString& inTypes,
                     const QString& outTypes, double count, const QString& output);
// The same over the views of the second stock; modes 1 to 3, no "#".
QString CalcFifoCostGha(const QString& selection, const QString& date, const QString& materialCode,
                        const QString& inTypes, const QString& outTypes, double count, const QString& output);

// While one lives, the movements of an item are read once, not once for each row that asks for its cost.
class CostingScope {
public:
    CostingScope();
    ~CostingScope();
    CostingScope(const CostingScope&) = delete;
    CostingScope& operator=(const CostingScope&) = delete;
};
