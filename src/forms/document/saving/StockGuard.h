// Finds stocks that a save or deletion leaves below zero, such as that of a deleted purchase whose goods were sold. The
// guard is made before the change and asked after it, both in the same transaction: otherwise two tills could both sell
// the last piece.
#pragma once

#include "forms/document/DocumentCall.h"
#include "forms/document/saving/StockSums.h"
#include "forms/document/saving/StoredChange.h"

class StockGuard {
public:
    // `rows`: condition for the document's rows in FactorRow; empty: a new document.
    StockGuard(const DocumentCall& call, const QString& rows);

    // Whether the change may stand. Its answer names the stocks that it leaves short, as "pen (back store): -8".
    ChangeAnswer check(const QString& rows) const;

private:
    StockSums sumsOf(const QString& rows, const QString& moved) const;

    const bool m_refuses;
    const bool m_looks;
    const bool m_byStore;  // false: the shop has a single store, whatever old rows say
    const StockSums m_before;
};
