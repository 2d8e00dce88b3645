// The six colours of a form style: gradient of the header (2), rows of a grid (2), highlight, name plate.
#pragma once

#include "toolkit/ZyColumn.h"

#include <array>

std::array<TColor, 6> GetFormStyleColors(int style);  // styles 1 to 6, the orange one for all others
