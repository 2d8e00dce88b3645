// Goods that are sold by weight, at a counter with a scale. The option CommPort names its port.
#pragma once

#include "toolkit/table/GridTable.h"

bool isWeighed(const QString& item);

// A row has just got its item, in whichever way: of what is sold by weight it counts what lies on the scale. Where
// nothing does, or the scale fails, the cashier types the quantity. False: he says that it is still the last bag, and
// the row is empty again.
bool countTaken(GridTable& grid, int row);
