// The words above a list that come from data: its title with a value behind it, and the title fields of an account.
#pragma once

#include "catalog/FormInfo.h"
#include "forms/list/ListState.h"

// "Ledger+SubjectCode" ends in that value of the filter; "+dateto" and "+activedoreh" in the period.
QString listTitle(const ListState& state, const GridTable& grid);

// The filled title fields of an account of the table that the definition's OnDetail names.
QList<FilterWords> accountTitles(const TFormInfo& form, const QString& code);
