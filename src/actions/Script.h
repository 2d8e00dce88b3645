// The one script runner; each kind of window gives it a policy. The flags are program-wide on purpose: a stop inside a
// nested script ends the outer one too, and stored scripts rely on that.
#pragma once

#include "actions/CommandWindow.h"

#include <vector>

struct Step {
    QString name, p1 = {}, p2 = {}, p3 = {};
};
using Steps = std::vector<Step>;

Steps scriptSteps(const QString& script, TFormInfo& form);  // "Name#p1;p2;p3#…"; missing parameters are empty
Steps assignmentSteps(const QString& lines);                // "Name=p1", one a line

// Flags that the scripts of document windows share; other windows use the flags of scriptState().
struct DocumentFlags {
    bool ContinueScript = true;  // false: this step is the last
    bool ScriptAlive = true;     // false: the same, and the script's closing steps don't run
    bool ClearScriptResult = false;
    int skipSteps = 0;  // set by a branch: so many steps behind it are passed over
};
DocumentFlags& documentFlags();

struct ScriptPolicy {
    bool stopsByContinue = false;       // obeys ScriptContinue
    bool stopsByListGate = false;       // obeys ListActionsEnabled
    bool stopsByDocumentFlags = false;  // obeys documentFlags()
    bool reopensAtEnd = false;          // the program-wide flags are true again afterwards, also after a stop
    bool toLibrary = false;             // steps pass the window's own commands by
    bool referenceSteps = false;        // "reference" names the value that is the script's result
    bool holdsForJump = false;          // while GoToCol moves, nothing runs and the cell keeps its text
    bool waitSteps = false;             // "ShowWait" and "CloseWait"
    bool sharesStepResult = true;       // a step sees the result of the one before
    void (*atStart)(CommandWindow&) = nullptr;
    void (*atEnd)(CommandWindow&) = nullptr;  // also after an error; not after ScriptAlive was cleared
};
extern const ScriptPolicy libraryScripts;  // of menus and of the library's "Functions"

// `result` takes the last result of a step that wasn't empty. False: a step stopped the script. After an error flags,
// gates, fiscal year and wait box are as before, and the error goes on to the caller with definition, command and step.
bool runScript(CommandWindow& window, const Steps& steps, const ScriptPolicy& policy, QString& result);
void stopScript(const ScriptPolicy& policy);
