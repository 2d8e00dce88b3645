// Goods that are sold by weight, at a counter with a scale. The option CommPort names the scale's port.
#pragma once

#include "toolkit/table/GridTable.h"

bool isWeighed(const QString& item);

// How a row gets its quantity when it has just got its item. Goods sold by weight take what lies on the scale.
enum class Weighed {
    Counted,  // the row has its weight, or its goods are sold by the piece
    Awaited,  // no weight came from the scale: the cashier types it, or takes the item again
    SameBag   // the last bag still lies on the scale, says the cashier: the row is empty again
};
Weighed countTaken(GridTable& grid, int row);
