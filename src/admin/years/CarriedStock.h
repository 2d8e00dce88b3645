// Opening stock that is carried into a new year. The table CarriedStock of the new books remembers the carried figures,
// so that the next run finds what users have changed there.
#pragma once

#include "catalog/DocumentKinds.h"
#include "sqlserver/Connection.h"
#include "toolkit/values/Amount.h"

#include <QSet>

#include <map>

constexpr QLatin1String carriedMark("CarriedOver");  // value of F50 in the stock document that a carry-over writes
QString isCarriedStock(const QString& year);         // SQL condition for the header of a carry-over's stock document
QString isNoneOf(const QSet<QString>& items);        // SQL condition for rows of all items but `items`

inline const QStringList furtherUnits{"FCountK", "FCountJ", "FCountB"};  // columns for cartons, loose pieces and packs

struct CarriedRow {
    QString itemName, unit, store, storeName;
    Amount count;
    double cost = 0;
    QStringList furtherCounts = {};  // quantities in the order of furtherUnits
    QString batch = {}, expires = {};

    Amount value() const { return Amount(count.toDouble() * cost).rounded(4); }
};
using Stock = std::map<QString, std::vector<CarriedRow>>;  // rows by item

Stock closingStock();
Amount valueOf(const Stock& stock);
Amount postedValue(Amount sum);  // the sum, rounded to the decimals of invoices

// Items whose opening stock stays as the new books have it. Items that were changed there by hand and differ from
// `closing`, the old year's stock under the new codes, stay if `keepsAll` is true; else the user is asked.
QSet<QString> itemsKeptAsTyped(sqlserver::Connection& newBooks, const QString& year, const Stock& closing,
                               bool keepsAll);
void rememberCarried(sqlserver::Connection& newBooks, const QString& year, const Stock& closing,
                     const QSet<QString>& keptItems);
