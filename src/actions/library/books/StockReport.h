// What the stock valuations share: the movements of one item after the other, and a grid that gets a row for each item
// with stock.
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
