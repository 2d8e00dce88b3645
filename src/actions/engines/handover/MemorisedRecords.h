// What "SaveMem" of the tabbed list hands to a data-entry window: a copy, so that it outlives the list.
#pragma once

#include "toolkit/query/DualList.h"

#include <vector>

struct MemorisedRecords {
    std::vector<TDualList> records;  // the ticked ones, else the current one; none before the first "SaveMem"
    bool wereTicked = false;
};

inline MemorisedRecords& memorisedRecords() {
    static MemorisedRecords kept;
    return kept;
}
