// Goods that are sold by weight, at a counter with a scale. The option CommPort names its port.
#pragma once

#include "toolkit/table/GridTable.h"

bool isWeighed(const QString& item);

// A row has just got its item, in whichever way: of what is sold by weight it counts what lies on the scale.
enum class Weighed {
    Counted,  // also what is sold by the piece
    Awaited,  // nothing lies there, or the scale fails: goods by the kilogram have no quantity until one is typed, or
              // they are taken again
    SameBag   // as the cashier says: the row is empty again
};
Weighed countTaken(GridTable& grid, int row);
