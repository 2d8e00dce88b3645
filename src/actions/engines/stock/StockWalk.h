// Stock on hand from movements: those stored for one item, or those that a table holds in the order of its items.
#pragma once

#include "actions/engines/rows/RowRuns.h"
#include "catalog/OwnQueries.h"
#include "posting/costing/Costing.h"
#include "toolkit/query/ZyQuery.h"

KindList kindsOrOption(const QString& text);  // "11-14" or "[InputType]"

// Price of a record of FactorFull, with its share, by amount, of the document's charges (Hazineh) and discount
// (Takhfif).
Amount netPriceOf(const TZyQuery& row);

struct StockOnHand {
    Amount count;
    std::optional<Amount> lastPrice;  // of the newest arrival of a pricing kind
};
// `source` is FactorRow or one of its views, `condition` is SQL.
StockOnHand stockOnHand(const QString& source, const QString& condition, const StockKinds& kinds,
                        const KindList& pricing = KindList(u"11-14"), const QString& countField = "FCount");

// Arrivals less issues of a run, by the column AType. `counts` may leave rows out.
Amount netOfRun(GridTable& table, RowRun run, const Column& count, const StockKinds& kinds,
                const std::function<bool(int row)>& counts = {});
// Keeps a single row of each run, and gives it the Tag "1".
void keepOneOfEachRun(GridTable& table, const std::vector<RowRun>& runs, bool last = false);
