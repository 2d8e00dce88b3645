// Commands that run other commands, now or by the clock, and the one that opens another definition.
#include "actions/Command.h"
#include "actions/engines/rows/SortRows.h"
#include "dialogs/WaitNotices.h"
#include "forms/entry/EntryCall.h"
#include "forms/frame/FormFrame.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// The wait boxes are closed only when runScript returns true; on false they are left as they are
// and control goes on to the check of ValueRefused.
void runSteps(EntryCall& call) {
    if (runScript(call.window, scriptSteps(call.p1, call.form), entryScripts, call.result)) closeWaitBoxes();
    // Comes after the run because the steps themselves may set ValueRefused. A refused value
    // empties the result even when the script went through, so the caller gets no text to write.
    if (call.state.ValueRefused) call.result.clear();
}

struct LinesRule {
    bool keepsResult = false;  // the result of the lines, or of the caller, stays; false: the result is "Nothing"
};

// Both forms of Execute end here. A run that returns false leaves at once: the wait boxes stay,
// and "Nothing" isn't put into the result.
void runLines(EntryCall& call, const LinesRule& rule) {
    Steps steps = assignmentSteps(call.p1);
    // The window's extra condition is joined to the parameter of each FillData line in this run's
    // own list of steps. With NewShart "B=2", a parameter "A=1" becomes "A=1 And B=2", and an
    // empty one becomes "B=2". No parentheses are added, so an Or on either side binds more
    // loosely than this And.
    const QString extra = call.state.NewShart.trimmed();
    for (Step& step : steps)
        if (step.name == u"FillData" && !extra.isEmpty()) step.p1 += step.p1.isEmpty() ? extra : " And " + extra;
    // Takes the result of the lines when it isn't wanted, so that call.result isn't touched by
    // them.
    QString own;
    if (!runScript(call.window, steps, entryLines, rule.keepsResult ? call.result : own)) return;
    closeWaitBoxes();
    if (!rule.keepsResult || call.result.isEmpty()) call.result = QStringLiteral("Nothing");
}

// The column of the running event goes before the column of the cursor. An empty answer, or no
// column at all, leaves the cell and the Modify mark as they were.
void openDefinition(EntryCall& call) {
    const QString answer = ShowObject(call.p1, call.p2, call.p3, call.form.filter);
    GridTable& grid = call.grid();
    TZyColumn* column = call.entry.eventColumn() ? call.entry.eventColumn() : grid.ColumnByCol(grid.currentCol());
    if (answer.isEmpty() || !column) return;
    column->setValue(answer);
    grid.Modify = true;
}

// One order text goes to three places. loadByFilter clears PendingOrderBy after a complete run but
// leaves the two fields of the window's state.
void setOrder(EntryCall& call) {
    scriptState().PendingOrderBy = call.state.OrderByField = call.state.OrderByField1 =
        orderFields(call.p1, call.grid());
}

constexpr const char* doesNothing = "Nothing; stored scripts name it";

}  // namespace

// Execute stands here twice, for different kinds of window: only the entry of In::Entry hands on
// the result of its lines.
extern const Commands entryScriptCommands = {
    {"Functions", In::Entries, "script", "Runs a script, which may use the commands of this window", runSteps},
    {"Execute", In::Entry, "lines of name=parameter", "Runs the lines; the result is their last one, else \"Nothing\"",
     with(runLines, {.keepsResult = true})},
    {"Execute", In::Picture | In::Entry2 | In::TabbedEntry, "lines of name=parameter",
     "Runs the lines; the result is \"Nothing\"", with(runLines, {})},
    {"SetShowObject", In::Entries, "command; first parameter; second parameter",
     "Runs a command with the ending of the window's table as its third parameter",
     [](EntryCall& call) { call.run(call.p1, call.p2, call.p3, call.state.AnalyzeTable); }},
    {"Timer", In::PlainEntries, "milliseconds; command; value[-value]",
     "Runs a command again and again, but not while a script, a dialog or a cell is open", repeatStep,
     twoOrThreePacked},
    {"ShowObject", In::Entries, "definition; option; second option",
     "Opens a definition; its answer goes into the current cell", openDefinition},
    {"OrderBy", In::Entries, "fields, or ? for the user's choice", "Sets the order of the next load", setOrder},
    {"ReciveChkD", In::PlainEntries, "", doesNothing, [](Call&) {}},
    {"ReciveChkP", In::PlainEntries, "", doesNothing, [](Call&) {}},
    {"AddtoMorakhasi", In::PlainEntries, "", doesNothing, [](Call&) {}},
};
