// Names of definitions that a definition may open or print, as in "ShowObject#Ledger;;#". Other words may be among
// them, but a missed name could cost a shop a form that it needs.
#pragma once

#include "toolkit/query/DualList.h"

#include <QStringList>

#include <vector>

QStringList markedNames(const TDualList& object, const std::vector<TDualList>& fields,
                        const std::vector<TDualList>& menus);
