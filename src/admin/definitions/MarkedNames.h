// Finds the definitions that another definition opens, as in "ShowObject#Ledger;;#". The search is generous: a wrong
// name only keeps a superfluous definition, but a missed name would lose a needed one.
#pragma once

#include "toolkit/query/DualList.h"

#include <QStringList>

#include <vector>

QStringList markedNames(const TDualList& object, const std::vector<TDualList>& fields,
                        const std::vector<TDualList>& menus);
