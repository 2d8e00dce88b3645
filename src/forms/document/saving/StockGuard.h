// Finds stocks that a save or deletion leaves below zero, since their goods were sold already. The guard is made before
// the change and asked after it, both in the same transaction, so that two tills can't sell the last piece at the same
// moment.
#pragma once

#include "forms/document/DocumentCall.h"
#include "forms/document/saving/StockSums.h"

class StockGuard {
public:
    StockGuard(const DocumentCall& call, const QString& rows);  // `rows`: condition on FactorRow

    // "pen (back store): -8" for each stock that fell below zero, or further below.
    QStringList shortages(const QString& rows) const;

private:
    StockSums sumsOf(const QString& rows, const QString& moved) const;

    const bool m_looks;
    const bool m_refuses;
    const bool m_byStore;  // false: the shop has a single store, whatever old rows say
    const StockSums m_before;
};
