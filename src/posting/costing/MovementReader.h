// Reads the movements of one item for the costing: only the columns that the question needs, and many items with one
// statement if a CostingScope knows which items follow.
#pragma once

#include "posting/costing/Costing.h"
#include "sqlserver/ResultSet.h"

#include <QStringList>

#include <memory>

struct MovementSource {
    QString table;  // table of movements: FactorRow or one of its views
    QString item;
    QString condition;   // SQL condition for the item's movements
    QString until = {};  // last day of the movements
    QString order;
    QString priceColumn = QStringLiteral("Fi");
    QString purchaseKind = {};  // rows of this kind of document cost their purchase price (FiKharid)
    bool lineTotals = false;    // reads the rows' totals (Price)
    bool takesBack = false;     // reads what takeBackPurchases() needs
    bool netOfInvoice = false;  // adds to purchases their share of the invoice's charges and discount
    bool signedCounts = false;  // reads quantities with a sign (FCountSign)
    bool onlyBatches = false;   // reads batches alone; the stock sums up all other movements
    QStringList further = {};   // further columns that the result quotes
};

// Kinds of documents that tell of batches: purchases (also 111 and 159, which only shops' own forms store), returns to
// suppliers, opening stock, products and stock receipts.
inline const QStringList batchKinds{"11", "12", "14", "111", "113", "122", "159"};

// SQL that joins to rows of purchases what charges and discount add to the invoice's sum. The alias `added` is needed
// because a shop's own columns may have any name. Sales (9) are told apart first, since most rows are sales.
inline constexpr char withInvoiceOfPurchase[] =
    " Left Join InvoiceExtras added On added.Invoice=Case When AType<>9 And AType In (11,12,111,159) Then FactorId End";

struct LoadedMovements {
    Movements movements;
    sqlserver::ResultSet rows;
    std::optional<Amount> stock;  // stock on hand, if only batches were read

    QString text(const Movement& movement, const QString& column) const;  // throws for an unknown column
};

std::shared_ptr<const LoadedMovements> loadMovements(const MovementSource& source);

// Price in the item's own record (M2); empty if there is none.
QString storedPrice(const QString& item);
