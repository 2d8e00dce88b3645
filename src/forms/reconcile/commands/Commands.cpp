// The families of the bank reconciliation's commands. The library doesn't answer in this window.
#include "forms/reconcile/ReconcileWindow.h"

// clang-format off
extern const Commands reconcileScriptCommands;
extern const Commands reconcileLedgerCommands;
extern const Commands reconcileImportCommands;
extern const Commands reconcileStatementCommands;
extern const Commands reconcileOpenItemCommands;
extern const Commands reconcileSubtotalCommands;

// Builds the table on the first call and returns the same one afterwards. The window's profile can
// therefore name this function as a constant without touching the families, which live in other
// source files and whose order of construction C++ leaves open.
const CommandTable& reconcileCommands() {
    static const CommandTable table("Bank reconciliation", In::Reconcile, {
        {"Scripts and windows", reconcileScriptCommands},
        {"The ledger's side", reconcileLedgerCommands},
        {"The bank's side", reconcileImportCommands},
        {"Matching", reconcileStatementCommands},
        {"From one statement to the next", reconcileOpenItemCommands},
        {"Subtotals", reconcileSubtotalCommands},
    });
    return table;
}
