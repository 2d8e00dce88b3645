// Goods that are sold by weight, at a counter with a scale. The option CommPort names its port.
#pragma once

#include "toolkit/table/GridTable.h"
#include "toolkit/values/Amount.h"

#include <optional>

bool isWeighed(const QString& item);

// What lies on the scale; 0: nothing, or the scale failed, and the cashier types the quantity. No answer: he says that
// it is still the bag of the row `before`.
std::optional<Amount> weigh(GridTable& grid, int before);
