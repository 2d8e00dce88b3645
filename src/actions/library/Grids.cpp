// Functions that move in the window's grid and arrange it.
#include "actions/Command.h"
#include "session/Session.h"

#include <QScopedValueRollback>

namespace {

// Often a step of an exit script, which must not start itself again.
void goToColumn(Call& call) {
    GridTable& grid = call.grid();
    const TZyColumn* target = grid.ColumnByField(call.p1.trimmed());
    if (!target) target = grid.ColumnByName(call.p1.trimmed());
    if (!target || target->RealCol() == 0) return;
    const TZyColumn* left = grid.ColumnByCol(grid.currentCol());
    scriptState().JumpCellText = left ? left->Value().trimmed() : QString();
    const QScopedValueRollback held(scriptState().EventScriptsEnabled, false);
    call.window.focusCell(target->FieldName, grid.currentRow());
}

void goToEnd(Call& call) {
    GridTable& grid = call.grid();
    if (call.p1.trimmed() == u"Append") return grid.AppendRow();
    grid.RowMove(grid.rowCount() - 1);
    scriptState().GoToLastRowOnShow = true;
}

const Command commands[] = {
    {"GoToCol", In::Library, "column", "Moves to a column of the current row, without the columns' scripts",
     goToColumn},
    {"GoBottom", In::Library, "\"Append\"", "Goes to the last row, or appends one", goToEnd},
};

}  // namespace

CommandFamily gridCommands() {
    return {"The grid", commands};
}
