// Goods that are sold by weight, at a counter with a scale. The option CommPort names the scale's port.
#pragma once

#include "toolkit/table/GridTable.h"

bool isSoldByWeight(const QString& item);  // or has no unit
bool isWeighed(const QString& item);       // here, by the scale

// Answer of countTaken(), which enters the scale's weight as the quantity of goods sold by weight.
enum class Weighed {
    Counted,  // the row has its weight, or its goods aren't weighed
    Awaited,  // no weight came from the scale: the cashier types it, or takes the item again
    SameBag   // the last bag still lies on the scale, says the cashier: the row is empty again
};
Weighed countTaken(GridTable& grid, int row);

// While it lives, goods aren't weighed: a label has told their weight.
class WeighedBefore {
public:
    WeighedBefore();
    ~WeighedBefore();
};
