// The window of a running command, as far as all kinds of windows are alike. The base class itself is no window, but an
// empty context for the main menu, in which only the function library answers.
#pragma once

#include "actions/Profile.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "toolkit/table/PastedInto.h"

struct FormPanels;
struct ScriptPolicy;

class CommandWindow {
public:
    virtual ~CommandWindow() = default;

    TFormInfo FormInfo;
    TUserAccess UserAccess{true, true, true, true};  // the user's rights on the definition
    bool CanViewOnly = false;
    bool RunPrint = false;                        // the window is printing a report
    int ReportID = 0;                             // the window's last printed report
    const ScriptPolicy* runningScript = nullptr;  // of the innermost script; the runner keeps it

    virtual In profile() const { return In::Library; }
    virtual const ScriptPolicy& scriptPolicy() const;
    // Runs a step: by the window's own commands, else by the library. A command without a result leaves `result` as it
    // is.
    virtual void ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                            QString& result);

    virtual PastedInto pastedInto() { return {}; }       // what a list must know that comes into its rows
    virtual GridTable* memoryRows() { return nullptr; }  // where a list computes before it shows
    virtual QWidget* widget() { return nullptr; }        // parent of the dialogs that a command opens
    virtual const FormPanels& panels() const;            // for the report engine; all null without a window

    virtual void refreshEditors() {}                           // the panels show what header and current row hold
    virtual bool focusField(const QString&) { return false; }  // a field of the panels, by name
    virtual void focusCell(const QString& /*field*/, int /*row*/) {}
    virtual void showProblem(const QString&) {}  // in the status bar, until the next key
    virtual void closeWindow() {}                // asks about unsaved work first
};
