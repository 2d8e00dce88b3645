// The choices of a drop-down column, read from its look-up table.
#pragma once

#include "toolkit/table/ZyColumn.h"

// Table, fields and condition come from the definition and are SQL by design. False: the column names no field for the
// codes, which are then the positions from 0.
bool fillLookupList(TZyColumn& column, const QString& condition);
