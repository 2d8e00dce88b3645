// The cost ledger in the table TmpRep: a line for each movement of the active year, with the item's stock, its cost
// first in first out, its average purchase price and its sales so far. Each report keeps lines under its own name,
// and a run computes only the items whose rows have changed since.
#pragma once

#include "posting/costing/Costing.h"
#include "session/FilterAnswer.h"
#include "toolkit/query/ZyQuery.h"

struct LedgerRun {
    // "purchase kinds,return kinds,sale kinds,further kinds,name[,name column[-noesabt]]"
    explicit LedgerRun(const QString& parameter);

    KindList purchases, returns, sales, further;
    QString name, nameColumn;
    bool takesUnregistered = false;  // rows whose NoeSabt isn't 1 count whatever their kind
};

struct LedgerRule {
    bool costsOnlyFurtherKinds = false;  // a purchase or sale must stand in the fourth list too
    bool invalidCodeStops = false;       // the item code "."; else the user is only told
};

// All or nothing: after an error the lines and the marks of change are as before.
void updateCostLedger(const LedgerRun& run, const LedgerRule& rule = {});

TZyQuery lastLedgerLines(const QString& name, const QString& upToDate);  // the last line of each item, by code

QString reportDate(FilterAnswer& filter);  // the last date; an empty one becomes the end of time, and stays so
