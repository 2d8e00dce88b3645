// The words above a grid that come from data: its title with a value behind it, and the title fields of an account.
#pragma once

#include "actions/engines/rows/Column.h"
#include "catalog/FormInfo.h"

// "Ledger+SubjectCode" ends in that value of the filter; "+dateto" and "+activedoreh" in the period.
QString composedTitle(const QString& caption, const TFormInfo& form, const QList<FilterWords>& values);
QString columnsTitle(const GridTable& grid, const QString& otherwise);  // the first TitleName of a column

// The filled title fields of an account of the table that the definition's OnDetail names.
QList<FilterWords> accountTitles(const TFormInfo& form, const QString& code);

// When all rows from `first` on name the same account, this one and its titles are noted.
template <class State>
void findOneAccount(State& state, const TFormInfo& form, GridTable& rows, int first) {
    const Column account = Column::byName(rows, form.OnDetail.Param1);
    if (!state.ShowDetail || !account.exists()) return;
    for (int row = first + 1; row < rows.rowCount(); ++row)
        if (account.text(row) != account.text(first)) return;
    state.SubjectCode = account.text(first);
    state.subjectTitles = accountTitles(form, state.SubjectCode);
    state.ShowSubjectTitles = !state.subjectTitles.isEmpty();
}
