// The functions that the menus of the main window need before the function library is there: backups. Any other name is
// answered with a notice that says so.
#pragma once

#include <QString>

// "Functions" runs the steps of a script, every other name itself.
void runShellFunction(const QString& name, const QString& script);
