// The words above a grid that come from data: its title with a value behind it, and the title fields of an account.
#pragma once

#include "actions/common/Printing.h"
#include "forms/frame/RowsState.h"

// "Ledger+SubjectCode" ends in that value of the filter; "+dateto" and "+activedoreh" in the period.
QString composedTitle(const QString& caption, const TFormInfo& form, const QList<FilterWords>& values);
QString columnsTitle(const GridTable& grid, const QString& otherwise);  // the first TitleName of a column

// The filled title fields of an account of the table that the definition's OnDetail names.
QList<FilterWords> accountTitles(const TFormInfo& form, const QString& code);

// A print under the title that was chosen for it, else under that of the window.
ReportRequest titledRequest(const Call& call, const RowsState& state, PrintSource source);

// Rows of the year say on paper which year it is, and without dates in the filter also from when to when.
QList<FilterWords> withYear(const RowsState& state, QList<FilterWords> words);
