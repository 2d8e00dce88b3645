// Functions that run scripts and open or close windows.
#include "actions/Command.h"
#include "actions/Script.h"
#include "dialogs/HelpWindow.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

void runSteps(Call& call) {
    runScript(call.window, scriptSteps(call.p1, call.form), libraryScripts, call.result);
}

void runAssignments(Call& call) {
    runScript(call.window, assignmentSteps(call.p1), libraryScripts, call.result);
}

void setFlag(Call& call) {
    scriptState().SetFlagState = !sameName(call.p1.trimmed(), u"false");
}

void openDefinition(Call& call) {
    Opening opening(call.form.filter);
    opening.ShowObjectMode = call.form.ExpandSqlText(call.p2, true);
    call.result = ShowObject(call.p1, opening.ShowObjectMode, call.p3, opening);
}

}  // namespace

extern const Commands flowFunctions = {
    {"Functions", In::Library, "script",
     "Runs a script of library functions; its result is the last one that wasn't empty", runSteps},
    {"Execute", In::Library, "lines name=parameter", "Runs one library function a line", runAssignments},
    {"Reference", In::Library, "value name", "The result is that value: an exit script hands the cell its text so",
     [](Call& call) { call.result = call.value(call.p1).trimmed(); }},
    {"SetFlag", In::Library, "\"false\"", "Raises the flag that ControlFlag tests, or with \"false\" lowers it",
     setFlag},
    {"ShowWait", In::Library, "number of steps", "Opens the wait box",
     [](Call& call) { ShowWaitBox(int(CleanTextToInt64(call.p1))); }},
    {"CloseWait", In::Library, "", "Closes the wait box", [](Call&) { CloseWaitBox(); }},
    {"Note", In::Library, "text", "A remark inside a script", [](Call&) {}},
    {"Help", In::Library, "", "Shows the help of the definition",
     [](Call& call) { HelpWindow(call.window.widget()).ShowHelp(call.form.ObjectId, false); }},
    {"ShowObject", In::Library, "definition; option; second option", "Opens a definition; the result is its answer",
     openDefinition, twoOrThreePacked},
    {"Close", In::Library, "", "Closes the window", [](Call& call) { call.window.closeWindow(); }},
};
