// Stock that is carried into a new year, and the changes that users have typed there. The table CarriedStock of the new
// books holds what the last run has carried, so that the next run can tell carried rows from the user's.
#pragma once

#include "catalog/DocumentKinds.h"
#include "sqlserver/Connection.h"
#include "toolkit/values/Amount.h"

#include <QSet>

#include <map>

constexpr int stockKind = 23;
constexpr QLatin1String carriedMark("CarriedOver");  // value of F50 in the carried stock document
QString isCarriedStock(const QString& year);         // SQL condition for the carried stock document
QString isNoneOf(const QSet<QString>& items);        // SQL condition for rows of all other items

inline const QStringList furtherUnits{"FCountK", "FCountJ", "FCountB"};  // goods may be counted in several units

struct CarriedRow {
    QString itemName, unit, store, storeName;
    Amount count;
    double cost = 0;
    QStringList furtherCounts = {};  // quantities by furtherUnits
    QString batch = {}, expires = {};

    Amount value() const { return Amount(count.toDouble() * cost).rounded(4); }
};
using Stock = std::map<QString, std::vector<CarriedRow>>;  // rows by item

Stock closingStock();
Amount valueOf(const Stock& stock);
Amount postedValue(Amount sum);  // rounds a sum as the window of the opening stock posts it

// Items whose opening was typed, changed or removed in the new books. If the stock differs from `closing`, the user is
// asked whether the new year's stays.
QSet<QString> itemsKeptAsTyped(sqlserver::Connection& newBooks, const QString& year, const Stock& closing);
void rememberCarried(sqlserver::Connection& newBooks, const QString& year, const Stock& closing,
                     const QSet<QString>& keptItems);
