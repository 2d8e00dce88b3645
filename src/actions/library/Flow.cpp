// Functions that run scripts and open or close windows.
#include "actions/Command.h"
#include "actions/Script.h"
#include "session/Services.h"
#include "session/Session.h"

#include <QScopedValueRollback>

namespace {

void runSteps(Call& call) {
    runScript(call.window, scriptSteps(call.p1, call.form), libraryScripts, call.result);
}

void openDefinition(Call& call) {
    ScriptState& state = scriptState();
    const QString option = call.form.ExpandSqlText(call.p2, true);
    const QScopedValueRollback mode(state.ShowObjectMode, option == u"MoveAsnad" ? option : state.ShowObjectMode);
    state.SubjectSearchActive = false;
    call.result = ShowObject(call.p1, option, call.p3);
}

const Command commands[] = {
    {"Functions", In::Library, "script",
     "Runs a script of library functions; its result is the last one that wasn't empty", runSteps},
    {"ShowObject", In::Library, "definition; option; second option", "Opens a definition; the result is its answer",
     openDefinition, twoOrThreePacked},
    {"Close", In::Library, "", "Closes the window", [](Call& call) { call.window.closeWindow(); }},
};

}  // namespace

CommandFamily flowCommands() {
    return {"Scripts and windows", commands};
}
