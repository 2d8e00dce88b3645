// Rows of Objects, ObjectRows and ObjectDoc as records: one cached reader for everybody who asks a definition for
// something. Columns that this program doesn't know stay in the record and survive saving.
#pragma once

#include "toolkit/DualList.h"

#include <QString>

#include <memory>
#include <vector>

struct Definition {
    int ObjectId = 0;
    TDualList object;              // the row of Objects
    std::vector<TDualList> rows;   // ObjectRows in their order
    std::vector<TDualList> rules;  // ObjectDoc: one voucher line each
};

std::shared_ptr<const Definition> definition(int objectId);  // null when there is none
std::shared_ptr<const Definition> definition(const QString& name);
void forgetDefinition(int objectId);  // after its rows changed; 0 forgets all
