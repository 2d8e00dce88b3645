// Which database serves a definition, by its Source, and what is asked of it most.
#pragma once

#include "toolkit/query/ZyQuery.h"

bool isCompanySource(int source);  // 0, 1, 2, 5; every other number means the main catalog
TZyQuery GetSourceQuery(int source);

bool HasChildRows(const QString& table, const QString& code);
int GetNextFieldValue(const QString& table, const QString& field, const QString& where, int source);
// A row that has all values of the list that are not CanNull; a list without such values matches nothing.
bool RecordExistsByList(const QString& table, const TDualList& values, int source);
