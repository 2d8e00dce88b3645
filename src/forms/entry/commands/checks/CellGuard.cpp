/*
 * Gives checks of cells and rows a common way to start and to refuse. A guard first sets its
 * result and frees the column, then tests row after row until one fails. Checks that word their
 * own message refuse through rejectRow instead.
 */
#include "forms/entry/commands/checks/CellGuard.h"

#include "forms/entry/engines/EntryRows.h"

void openCellGuard(EntryCall& call) {
    call.result = call.value(call.p3);
    // P2 may be a field or a column name, so both lookups are tried and a miss is skipped.
    for (TZyColumn* column : {call.grid().ColumnByField(call.p2), call.grid().ColumnByName(call.p2)})
        if (column) column->IsMove = true;
}

void guardCell(EntryCall& call, const Phrase& message, const std::function<bool(int row)>& fails) {
    openCellGuard(call);
    for (int row = 1, last = lastRowToFill(call); row <= last; ++row)
        if (fails(row)) return reject(call, Refuse::chequeState, {.text = message, .field = call.p2, .row = row});
}

void rejectRow(const EntryCall& call, const RefusalRule& rule, const QString& text, int row, const QString& field) {
    if (!call.entry.eventColumn()) call.window.focusCell(field, row);
    reject(call, rule, {.text = text});
}
