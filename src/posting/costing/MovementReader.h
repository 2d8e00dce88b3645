// Reads the movements of one item for the costing: only the columns that the question needs, and many items with one
// statement where a CostingScope knows which follow.
#pragma once

#include "posting/costing/Costing.h"
#include "sqlserver/ResultSet.h"

#include <QStringList>

#include <memory>

struct MovementSource {
    QString table;  // FactorRow or one of its views
    QString item;
    QString condition;   // SQL: which of the item's movements
    QString until = {};  // their last day
    QString order;
    QString priceColumn = QStringLiteral("Fi");
    QString purchaseKind = {};  // documents of this kind cost their FiKharid
    bool lineTotals = false;    // Price
    bool takesBack = false;     // what takeBackPurchases() needs
    bool netOfInvoice = false;  // purchases with their share of the invoice's charges and discount
    bool signedCounts = false;  // FCountSign
    bool onlyBatches = false;   // what else came and went is only told by the stock
    QStringList further = {};   // columns that the answer quotes
};

// Purchases, what went back to the supplier, opening stock, products and stock receipts.
inline const QStringList batchKinds{"11", "12", "14", "111", "113", "122", "159"};

// SQL, behind a table of rows: of purchases, what the charges and discount of their invoice add to its sum, as `added`:
// a shop's own columns of the rows may have any name. Most rows are sales, so these are told apart first.
inline constexpr char withInvoiceOfPurchase[] =
    " Left Join InvoiceExtras added On added.Invoice=Case When AType<>9 And AType In (11,12,111,159) Then FactorId End";

struct LoadedMovements {
    Movements movements;
    sqlserver::ResultSet rows;
    std::optional<Amount> stock;  // of those whose batches alone were read

    QString text(const Movement& movement, const QString& column) const;  // throws for an unknown column
};

std::shared_ptr<const LoadedMovements> loadMovements(const MovementSource& source);

// What the item's own record says that it costs (M2), or nothing.
QString storedPrice(const QString& item);
