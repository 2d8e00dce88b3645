// The stored definition of a window: its rows of Objects, ObjectRows and ObjectDoc as records. Columns that this
// program doesn't know stay in the record and survive saving. Each call reads the catalog, since another machine may
// have changed the rows.
#pragma once

#include "toolkit/query/DualList.h"

#include <QString>

#include <memory>
#include <vector>

struct Definition {
    int ObjectId = 0;
    TDualList object;              // the row of Objects
    std::vector<TDualList> rows;   // ObjectRows, by class and then in their order
    std::vector<TDualList> rules;  // ObjectDoc: the rule of each voucher line
};

std::shared_ptr<const Definition> definition(int objectId);  // null: the catalog has no such definition
std::shared_ptr<const Definition> definition(const QString& name);
int definitionId(const QString& name);  // 0: the catalog has no such definition

// The definition that an open window was made of, and posts by. It stays the same until the window closes, whatever is
// changed meanwhile, here or on another machine. So do the window's menus and keys (Menus.h).
class TFormInfo;
std::shared_ptr<const Definition> designOf(const TFormInfo& window);  // null: the window has no stored definition
void takeDesign(const TFormInfo& window, std::shared_ptr<const Definition> design);
bool isOutdated(const TFormInfo& window);  // the catalog's definition was changed since

// The same for those who work with it; what users set while they work doesn't count: widths, fonts, the order of rows.
bool areSame(const Definition& a, const Definition& b);
