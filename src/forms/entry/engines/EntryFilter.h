// The filter of a data-entry window.
#pragma once

#include "forms/entry/EntryCall.h"

// The conditions become the result, each followed by a carriage return; "1=2" when the user cancels. `fixed` is joined
// to each, and `mode` "None" takes the defaults without asking.
void ShowFilter(EntryCall& call, const QString& fixed, bool offersBalanceTicks, const QString& mode);
