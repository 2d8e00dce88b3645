// A row in which nobody has typed may hold more than its defaults: the cursor that went through it brought the names
// beside the codes that it proposes.
#pragma once

#include "toolkit/table/UntouchedRow.h"

// An empty amount that the cursor has passed may be 0 now. Enter at the end of such a row leads to the next one all the
// same, if only the amount is missing. `but`: index of a column that doesn't count, such as the one being typed in.
enum class Zero { IsEmpty, IsTyped };
bool holdsOnlyProposals(const GridTable& table, int row, Zero zero = Zero::IsEmpty, int but = 0);
