// Reads the movements of an item from the books, for its costing. If a CostingScope knows which items follow, their
// movements are read with the same statement.
#pragma once

#include "posting/costing/Costing.h"
#include "sqlserver/ResultSet.h"

#include <QStringList>

#include <memory>

struct MovementSource {
    QString table;  // table of movements: FactorRow or one of its views
    QString item;
    QString condition;   // further SQL condition for movements; "": none
    QString until = {};  // last day of the movements; "": no end
    QString order;
    QString priceColumn = QStringLiteral("Fi");
    QString purchaseKind = {};  // document kind whose rows count at their purchase price (FiKharid), if they have one
    bool lineTotals = false;    // reads the rows' totals (Price)
    bool takesBack = false;     // reads what takeBackPurchases() needs
    bool netOfInvoice = false;  // prices of purchases include their share of the invoice's charges and discount
    bool signedCounts = false;  // also reads FCountSign, into Movement::signedCount
    bool onlyBatches = false;   // reads only `batchKinds`, and the stock on hand as a sum
    QStringList further = {};   // further columns that the result quotes
};

// Kinds of documents from which a stock's batches can be told: purchases (also 111 and 159, which only shops' own forms
// store), returns to suppliers, opening stock, products and stock receipts.
inline const QStringList batchKinds{"11", "12", "14", "111", "113", "122", "159"};

// SQL join by which rows of purchases, and of returns to suppliers, know the charges and discount of their document.
// Its columns are read as "added.…", since a company may have columns of the same names. Sales (9) are excluded first,
// since most rows are sales.
inline constexpr char withInvoiceOfPurchase[] =
    " Left Join InvoiceExtras added On added.Invoice=Case When AType<>9 And AType In (11,12,111,159) Then FactorId End";

struct LoadedMovements {
    Movements movements;
    sqlserver::ResultSet rows;
    std::optional<Amount> stock;                       // stock on hand; nothing: to be summed from the movements
    mutable std::shared_ptr<struct IssueWalk> issues;  // what costing one issue leaves for the next; null: nothing

    QString text(const Movement& movement, const QString& column) const;  // throws for an unknown column
};

std::shared_ptr<const LoadedMovements> loadMovements(const MovementSource& source);

// Price in the item's own record (M2); "" or "0": none.
QString storedPrice(const QString& item);
