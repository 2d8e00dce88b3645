// What the sheets of the report designer hold, as lists of descriptors.
#pragma once

#include "designer/forms/Property.h"

const Properties& reportProperties();       // of the report's row in Objects
const Properties& elementProperties();      // of a layout
const Properties& printColumnProperties();  // of a list
