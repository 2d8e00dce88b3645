// What kills would leave of the data folder: a program stops in front of each call that changes a file, and the files
// are taken as they are then. Committed changes, unfinished copies and marks make a state; what the next start can't
// tell from an earlier one makes none.
#pragma once

#include "Bookkeeper.h"

#include <QByteArray>

#include <map>

using Files = std::map<QString, QByteArray>;  // by their path in the folder

Files filesIn(const QString& folder);
void write(const Files& files, const QString& folder);  // in place of what is there

// Runs a disabled test of this program as one of its own, which must work in that folder and call the three below.
// Answers the number of calls. The last state is that at the end.
int eachState(const char* test, const QString& folder, const std::function<void(int call, const Files&)>& look);

Workplace whereVictimWorks();
void watchWrites();  // from here on
void endWatch();     // and the program, whose own end isn't part of the work
