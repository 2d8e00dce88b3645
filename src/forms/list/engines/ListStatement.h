// From a list's mode and conditions to its statement, and on to the loader of that mode. Conditions, tables and column
// lists are SQL by design here: they come from the definition or from the filter, which has quoted what was typed.
#pragma once

#include "forms/list/ListCall.h"

// Loads by the mode flags of the state; when all rows belong to one account, its title fields are shown.
void FillGrid(const ListCall& call, const QString& condition, bool descending = false);

// The statement of the plain list, under all these conditions.
QString listStatement(const ListCall& call, const QStringList& conditions, bool descending = false);

bool isSQL2008();
