// Computes stored invoice rows again, then the profit of their invoices. All or none: one transaction, so the script of
// a row should ask nothing.
#pragma once

#include <QString>

#include <functional>

// Both conditions are SQL, on Factor and on FactorRow. While `computeRow` runs, the row is being edited in QryTajdid.
// False: no row was met.
bool recomputeInvoices(const QString& invoices, const QString& rows, const std::function<void()>& computeRow);
