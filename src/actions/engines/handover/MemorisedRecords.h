// Records that "SaveMem" of the tabbed list hands to a data-entry window. They are copies, and outlive the list.
#pragma once

#include "toolkit/query/DualList.h"

#include <vector>

struct MemorisedRecords {
    std::vector<TDualList> records;  // the ticked records, else the current one; empty before the first "SaveMem"
    bool wereTicked = false;
};

inline MemorisedRecords& memorisedRecords() {
    static MemorisedRecords kept;
    return kept;
}
