// Common ground of the stock valuations: they read the movements item by item, and fill a grid with a row for each item
// in stock.
#pragma once

#include "actions/Call.h"
#include "posting/costing/Costing.h"

StockKinds reportKinds(const Call& call);  // the second and third parameter, else the options

// `rows` are ordered by MaterialCode and have AType, FCount and Price; they stand on the item's first row at each
// visit.
void forEachItem(TZyQuery& rows, const QString& priceColumn, const std::function<void(Movements&)>& visit);

class StockReport {
public:
    explicit StockReport(GridTable& grid) : m_grid(grid) {}

    // The first item takes the grid's last row. Answers the row, or 0 for an item without stock, which gets none.
    int add(const QString& item, Amount count, Amount unitCost);
    void finish();

private:
    GridTable& m_grid;
    bool m_hasRows = false;
};

void writeStock(GridTable& grid, int row, const QString& item, Amount count, Amount unitCost);
