/*
 * Holds what a window does unless its kind overrides it: scripts follow the library's policy,
 * steps go straight to the function library, and there are no panels.
 */
#include "actions/CommandWindow.h"

#include "actions/Script.h"
#include "actions/library/Library.h"
#include "formbuilder/layout/FormBuilders.h"

const ScriptPolicy& CommandWindow::scriptPolicy() const {
    return libraryScripts;
}

void CommandWindow::ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                               QString& result) {
    RunAction(*this, name, p1, p2, p3, result);
}

const FormPanels& CommandWindow::panels() const {
    // Static, because callers get a reference that must outlive the call.
    static const FormPanels none;
    return none;
}
