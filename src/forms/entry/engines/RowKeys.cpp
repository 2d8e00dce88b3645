/*
 * Reads from the grid what later checks compare: the keys of the rows, the texts that can be
 * typed, and the date. rememberRowKeys() stores the keys in the window's state after a load, and
 * rowKeepsItsKey() compares the current row with them, so both must get the same list of names.
 */
#include "forms/entry/engines/RowKeys.h"

#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/Texts.h"

QString rowKey(const Call& call, const QString& names, int row) {
    QString key = QStringLiteral("$");
    // A name with a dot gives the same value whatever `row` is. Two names with the values 12 and 7
    // give "$12$7$".
    for (const QString& name : SplitText(names, u","))
        key += (name.contains(u'.') ? call.value(name) : call.grid().GetByName(name, row)).trimmed() + u'$';
    return key;
}

void rememberRowKeys(EntryCall& call) {
    const QString names = call.form.OnEdit.Param1;
    call.state.EditArray.clear();
    for (int row = 1; !names.isEmpty() && row < call.grid().rowCount(); ++row)
        call.state.EditArray << rowKey(call, names, row);
}

bool rowKeepsItsKey(const EntryCall& call, const QString& names) {
    return call.state.CanEditForm && !names.isEmpty() &&
           call.state.EditArray.value(call.row() - 1) == rowKey(call, names, call.row());
}

QHash<int, QStringList> typedRows(const GridTable& grid) {
    QHash<int, QStringList> rows;
    for (const int row : grid.dataRows()) {
        if (waitsForTyping(grid, row) || grid.rowState(row).Hidden) continue;
        QStringList& texts = rows[grid.rowId(row)];
        for (const int index : grid.screenColumns())
            if (index > 0 && !grid.column(index).ReadOnly) texts << grid.cell(index, row).trimmed();
    }
    return rows;
}

QStringList textsAbove(const GridTable& grid) {
    QStringList texts;
    for (int index = 0; index < grid.columnCount(); ++index)
        if (const TZyColumn& column = grid.column(index); column.RowTops() != 0 && !column.ReadOnly)
            texts << column.Value().trimmed();
    return texts;
}

QString dayOnShow(const GridTable& grid) {
    for (int index = 0; index < grid.columnCount(); ++index)
        if (grid.column(index).isDate()) return grid.column(index).Value().trimmed();
    return {};
}

bool isEarlierDays(const EntryState& state) {
    const QString& today = session().WorkingDate;
    // A receipt of another day that was stored today and not just looked at gives false: its day
    // differs, but readOn is today.
    return !state.dayAsRead.isEmpty() && state.dayAsRead != today && (state.isLookedAt || state.readOn != today);
}
