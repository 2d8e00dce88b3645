// The rows above the loaded ones: what lies before the filter's period, where the script asked for it.
#pragma once

#include "forms/entry/EntryCall.h"

using ForwardRows = std::vector<TDualList>;  // cells by display name

// How far a loader goes into currencies; of the sums that were asked for, the one that goes furthest is shown.
enum class Currencies { Together, OfFilter, Each };

ForwardRows forwardRows(const EntryCall& call, Currencies currencies);
void writeForwardRows(GridTable& table, const ForwardRows& rows);  // from row 1 on
