// Which query object serves a definition, by its Source. They are shared: the next statement on the same object closes
// the rows of the one before.
#pragma once

#include "toolkit/query/ZyQuery.h"

bool isCompanySource(int source);  // 0, 1, 2, 5; every other number means the main catalog
TZyQuery& GetSourceQuery(int source);
TZyQuery& GetReportQuery(int source);
TZyQuery& GetSubjectQuery();
TZyQuery& GetTmpSubjectQuery();
TZyQuery& GetDetailQuery();

bool HasChildRows(const QString& table, const QString& code);
int GetNextFieldValue(const QString& table, const QString& field, const QString& where, int source);
// A row that has all values of the list that are not CanNull; a list without such values matches nothing.
bool RecordExistsByList(const QString& table, const TDualList& values, int source);
