// From a list's mode and conditions to its statement, and on to the loader of that mode. Conditions, tables and column
// lists are SQL by design here: they come from the definition or from the filter, which has quoted what was typed.
#pragma once

#include "actions/engines/loading/SelectClauses.h"
#include "forms/list/ListCall.h"

// Loads by the mode flags of the state; when all rows belong to one account, its title fields are shown.
void FillGrid(const ListCall& call, const QString& condition, bool descending = false);

// The plain list. While FlagRara is on, the statement is only left in SqlRara. False: there were no rows.
bool FillGridSelect(const ListCall& call, const QString& condition, const QString& extraCondition,
                    bool descending = false);

bool isSQL2008();
