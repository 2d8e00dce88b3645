// A row in which nobody has typed may hold more than its defaults: the cursor that went through it brought the names
// beside the codes that it proposes.
#pragma once

#include "toolkit/table/UntouchedRow.h"

bool holdsOnlyProposals(const GridTable& table, int row);
