// Keys of the windows of stored definitions: menu rows bind them, a few are fixed.
#pragma once

#include "catalog/FormInfo.h"

#include <Qt>

#include <functional>

using WindowCommand = std::function<void(const QString& name, const QString& p1, const QString& p2, const QString& p3)>;

QString keyText(int key, Qt::KeyboardModifiers modifiers);  // "Ctrl+F", "F9"; "" for a key that can't be bound

// The window's own entry for the key, else the main window's, else a fixed meaning: F11 and Esc go to the window as
// "Cal" and "Close"; F8, Ctrl+F10 and Ctrl+F11 to the main window as "StartMenu", "FormDetails" and "ReportWizard" with
// the definition's id. False: the key means nothing here.
bool RunFormHotKey(int key, Qt::KeyboardModifiers modifiers, TFormInfo& form, const WindowCommand& command);
