// The words above a grid that come from data: its title with a value behind it, and the title fields of an account.
#pragma once

#include "catalog/FormInfo.h"
#include "pickers/filter/FilterModel.h"

// "Ledger+SubjectCode" ends in that value of the filter; "+dateto" and "+activedoreh" in the period.
QString composedTitle(const QString& caption, const GridTable& grid, const QList<FilterWords>& values);
QString columnsTitle(const GridTable& grid, const QString& otherwise);  // the first TitleName of a column

// The filled title fields of an account of the table that the definition's OnDetail names.
QList<FilterWords> accountTitles(const TFormInfo& form, const QString& code);
