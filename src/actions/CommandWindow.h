// What a command may ask of the window in which it runs, whatever its kind. The base itself is no window at all: an
// empty context in which only the library answers, as for the entries of the main menu.
#pragma once

#include "actions/Profile.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"

struct FormPanels;
struct ScriptPolicy;

class CommandWindow {
public:
    virtual ~CommandWindow() = default;

    TFormInfo FormInfo;
    TUserAccess UserAccess{true, true, true, true};  // the user's rights on the definition
    bool CanViewOnly = false;
    bool RunPrint = false;                        // one of its reports is on its way
    int ReportID = 0;                             // the report that it printed last
    const ScriptPolicy* runningScript = nullptr;  // of the innermost script; the runner keeps it

    virtual In profile() const { return In::Library; }
    virtual const ScriptPolicy& scriptPolicy() const;
    // One step: the window's own commands, then the library. A command without a result leaves `result` as it is.
    virtual void ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                            QString& result);

    virtual GridTable* memoryRows() { return nullptr; }  // where a list computes before it shows
    virtual QWidget* widget() { return nullptr; }        // parent of the dialogs that a command opens
    virtual const FormPanels& panels() const;            // for the report engine; all null without a window

    virtual void refreshEditors() {}                           // the panels show what header and current row hold
    virtual bool focusField(const QString&) { return false; }  // a field of the panels, by name
    virtual void focusCell(const QString& /*field*/, int /*row*/) {}
    virtual void showProblem(const QString&) {}  // in the status bar, until the next key
    virtual void closeWindow() {}                // asks about unsaved work first
};
