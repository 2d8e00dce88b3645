// Rows of Objects, ObjectRows and ObjectDoc as records: one cached reader for everybody who asks a definition for
// something. Columns that this program doesn't know stay in the record and survive saving.
#pragma once

#include "toolkit/query/DualList.h"

#include <QString>

#include <memory>
#include <vector>

struct Definition {
    int ObjectId = 0;
    TDualList object;              // the row of Objects
    std::vector<TDualList> rows;   // ObjectRows, by class and then in their order
    std::vector<TDualList> rules;  // ObjectDoc: one voucher line each
};

std::shared_ptr<const Definition> definition(int objectId);  // null when there is none
std::shared_ptr<const Definition> definition(const QString& name);

// Whoever changes rows of a definition or of its menus calls this afterwards; 0 forgets all. The built layouts that
// were kept as files go too.
void forgetDefinition(int objectId);
// The same for code that saves into whatever table a form names: most tables hold no definitions and cost nothing.
void forgetTable(const QString& table);
QString layoutCacheFile(int objectId);  // for the user of the session
