// Rows of Objects, ObjectRows and ObjectDoc as records: one reader for everybody who asks a definition for something.
// Columns that this program doesn't know stay in the record and survive saving. Nothing is kept here: another machine
// may have changed them.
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
int definitionId(const QString& name);  // 0: there is none

// What a window is made of and posts by: as the catalog had it when the window opened. It stays so until the window
// closes, whatever is changed meanwhile, here or on another machine. Its menus and keys do, too (Menus.h).
class TFormInfo;
std::shared_ptr<const Definition> designOf(const TFormInfo& window);  // null: there is none
void takeDesign(const TFormInfo& window, std::shared_ptr<const Definition> design);
bool isOutdated(const TFormInfo& window);  // the catalog has another one by now

// The same for those who work with it; what users set while they work doesn't count: widths, fonts, the order of rows.
bool areSame(const Definition& a, const Definition& b);
