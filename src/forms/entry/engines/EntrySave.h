// What the savers of a data-entry window do before and after they write. The marks of edited rows outlast a save:
// the posting and the log that follow it go by them.
#pragma once

#include "forms/entry/EntryCall.h"

bool mayDropChanges(const EntryCall& call);  // asks when something is unsaved; No stops the script

// Takes what is being typed into its cell. False: a row is incomplete, or repeats another one's key; it was named, and
// the script is stopped.
bool startSave(const EntryCall& call);

void endSave(const EntryCall& call);

// False: a row holds an amount but lacks a required value; it was named, and the script is stopped. A posting would
// pass over the row, perhaps count its amount in the sums, and reading the document back would lose what was typed.
bool amountsHaveTheirRows(const EntryCall& call);

void leaveCellOnce(const EntryCall& call);  // the exit script of the current cell, the first time in an opening
