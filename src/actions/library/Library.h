// The function library: what every window, menu and script can call. A window's own command of the same name wins.
#pragma once

#include "actions/CommandTable.h"

const CommandTable& libraryCommands();

// Runs the function in the window's context. A name that nobody knows does nothing and leaves the result.
void RunAction(CommandWindow& window, const QString& name, const QString& p1, const QString& p2, const QString& p3,
               QString& result);

// The event of an entry of the main menu, in an empty context. There "Reference" names a stored script and runs it.
void RunMenuEvent(const QString& name, const QString& p1, const QString& p2, const QString& p3, QString& result);
