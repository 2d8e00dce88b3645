// The families of the bank reconciliation's commands. The library doesn't answer in this window.
#include "forms/reconcile/ReconcileWindow.h"

// clang-format off
CommandFamily reconcileScriptCommands();
CommandFamily reconcileLedgerCommands();
CommandFamily reconcileImportCommands();
CommandFamily reconcileStatementCommands();
CommandFamily reconcileSubtotalCommands();

const CommandTable& reconcileCommands() {
    static const CommandTable table("Bank reconciliation", In::Reconcile, {
        reconcileScriptCommands(),
        reconcileLedgerCommands(),
        reconcileImportCommands(),
        reconcileStatementCommands(),
        reconcileSubtotalCommands(),
    });
    return table;
}
