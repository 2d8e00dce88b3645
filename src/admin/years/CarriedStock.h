// The stock that goes into a new year, and what was typed over it there. The table CarriedStock of the new books holds
// what the last run brought, so that the next one can tell its own rows from the user's.
#pragma once

#include "catalog/DocumentKinds.h"
#include "sqlserver/Connection.h"
#include "toolkit/values/Amount.h"

#include <QSet>

#include <map>

constexpr QLatin1String carriedMark("CarriedOver");  // in F50 of the document
QString isCarriedStock(const QString& year);         // a condition on Factor
QString isNoneOf(const QSet<QString>& items);        // a condition on MaterialCode

inline const QStringList furtherUnits{"FCountK", "FCountJ", "FCountB"};  // goods may be counted in several units

struct CarriedRow {
    QString itemName, unit, store, storeName;
    Amount count;
    double cost = 0;
    QStringList furtherCounts = {};  // by furtherUnits
    QString batch = {}, expires = {};

    Amount value() const { return Amount(count.toDouble() * cost).rounded(4); }
};
using Stock = std::map<QString, std::vector<CarriedRow>>;  // by item

Stock closingStock();  // of the open books
Amount valueOf(const Stock& stock);
Amount postedValue(Amount sum);  // of the rows: as the window of the opening stock posts it, without fractions

// Items whose opening was typed, changed or removed in the new books. Where that differs from `closing`, the user is
// asked whether it stays.
QSet<QString> itemsKeptAsTyped(sqlserver::Connection& newBooks, const QString& year, const Stock& closing);
void rememberCarried(sqlserver::Connection& newBooks, const QString& year, const Stock& closing,
                     const QSet<QString>& keptItems);
