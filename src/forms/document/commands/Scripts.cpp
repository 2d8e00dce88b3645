// Commands that run scripts or repeat a step, that close the window, or that no longer do anything.
#include "catalog/formulas/Scripts.h"
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/rows/ProposedRow.h"
#include "forms/frame/FormFrame.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

void runText(Call& call, const QString& script) {
    runScript(call.window, scriptSteps(script, call.form), call.window.scriptPolicy(), call.result);
}

// Text of a stored script. Scripts whose name is a small number are kept in memory, since they may run for every cell.
QString storedScript(const QString& name) {
    ScriptState& kept = scriptState();
    bool isNumber = false;
    const size_t number = name.toUInt(&isNumber);
    const bool hasPlace = isNumber && number < kept.ReferenceCache.size();
    if (hasPlace && !kept.LastReferenceName.isEmpty() && !kept.ReferenceCache[number].isEmpty())
        return kept.ReferenceCache[number];
    const QString script = sharedScript(name);
    kept.LastReferenceName = name;
    if (hasPlace) kept.ReferenceCache[number] = script;
    return script;
}

void runStoredScript(Call& call) {
    runText(call, call.p1 + u'#' + call.p3 + QStringLiteral("; ; #\r") + storedScript(call.p2.trimmed()));
}

// Runs a stored script in each filled row. The cursor goes through the rows and comes back, since a script reads and
// writes the row under the cursor.
void runInEachRow(Call& call) {
    GridTable& grid = call.grid();
    const auto result = call.result;
    const int column = grid.currentCol(), row = grid.currentRow();
    const QString script = storedScript(call.p1.trimmed());
    for (const int each : grid.dataRows()) {
        if (grid.IsEmptyRow(each) || holdsOnlyProposals(grid, each)) continue;
        grid.placeCursor(column, each);
        runText(call, script);
    }
    grid.placeCursor(column, row);
    grid.updateTotals();
    // The results of the script in the rows are dropped: they aren't meant for the cell whose script runs this command.
    call.result = result;
}

void doNothing(Call&) {}

}  // namespace

extern const Commands documentScriptCommands = {
    {"Functions", In::Documents, "script", "Runs a script; its result is the last one that wasn't empty",
     [](Call& call) { runText(call, call.p1); }},
    {"ReferenceGo", In::FullDocuments, "command; name of a stored script; the command's parameter",
     "Runs the command and then a script of the table Reference", runStoredScript},
    {"ReferenceGo", In::QuickSale, "command; name of a stored script; the command's parameter",
     "Runs the command and then a script of the table Reference", runStoredScript, threePacked},
    {"EachRow", In::Documents, "name of a stored script", "Runs a script of the table Reference in every row",
     runInEachRow},
    {"Timer", In::FullDocuments, "milliseconds; command; value[-value]",
     "Runs the command again and again while the window is open", repeatStep, twoOrThreePacked},
    {"Close", In::Documents, "", "Closes the window, after a question when something is unsaved",
     [](Call& call) { call.window.closeWindow(); }},
    {"ReadOnlyBefore", In::Document, "", "Accepted for the sake of older forms; does nothing", doNothing},
    {"LastFi__Afg", In::Document, "", "Accepted for the sake of older forms; does nothing", doNothing},
    {"Lang_Eng", In::Document, "", "Accepted for the sake of older forms; does nothing", doNothing},
    {"SelectAllText", In::FullDocuments, "", "Accepted for the sake of older forms; does nothing", doNothing},
};
