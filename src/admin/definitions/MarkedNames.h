// The definitions that another one names behind the commands that open them: "ShowObject#Ledger;;#". A name too many
// keeps a definition that nobody needs, one too few loses one: so every event is read, and every place in it.
#pragma once

#include "toolkit/query/DualList.h"

#include <QStringList>

#include <vector>

QStringList markedNames(const TDualList& object, const std::vector<TDualList>& fields,
                        const std::vector<TDualList>& menus);
